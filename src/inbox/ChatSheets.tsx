import { useContext, useEffect, useState } from 'react';
import { useCatalogue } from '../catalogue/useCatalogue';
import { usePageData } from '../foundation/data/usePageData';
import { canAccess, OwnRightsContext } from '../pages/access';
import { AddNewContactModal } from './AddNewContactModal';
import {
  askWhichLocationToSend,
  assignChat,
  reactToMessage,
  saveWebsiteGuest,
  sendCategory,
  sendPaymentRequest,
  sendProductCard,
  sendReadyMessage,
} from './chatActions';
import { loadOrderIntoBill, shareOrder } from './chatOrder/chatOrderActions';
import { OrderBuilderModal } from './chatOrder/OrderBuilderModal';
import type { Chat, ChatMessage } from './chatRecords';
import { ContactDetailsModal } from './ContactDetailsModal';
import type { ChatRow } from './conversation';
import { type ChatContactDetails, fetchSalesmanStaff, fetchWhatsAppContactDetails } from './inboxClient';
import { inboxStorage } from './inboxStorage';
import { MediaPreviewModal } from './messages/MediaPreviewModal';
import { MessageActionSheet } from './messages/MessageActionSheet';
import { StarredMessagesModal } from './messages/StarredMessagesModal';
import { type StarKey, starKeyOf } from './messages/useStars';
import { StaffAssignModal } from './StaffAssignModal';
import type { useInboxSheets } from './useInboxSheets';
import { type AttachmentKey, AttachmentSheet } from './writing/AttachmentSheet';
import { CannedRepliesModal } from './writing/CannedRepliesModal';
import { CatalogPickerModal } from './writing/CatalogPickerModal';
import { CategoryCardsPickerModal } from './writing/CategoryCardsPickerModal';
import { PaymentRequestModal } from './writing/PaymentRequestModal';
import { sendCameraPhoto, sendDocument, sendGalleryPhoto } from './writing/photoSends';
import { QuickActionsPickerModal } from './writing/QuickActionsPickerModal';
import { removeMessage, retryMessage } from './writing/sending';

/** Wait until the attachment menu has closed before the camera or a file picker opens. */
const MENU_CLOSE_MS = 250;

type Props = {
  chat: Chat;
  rows: readonly ChatRow[];
  sheets: ReturnType<typeof useInboxSheets>;
  starred: readonly StarKey[];
  /** Called with the fields of the chat that have changed. */
  onChange: (news: Partial<Chat>) => void;
  onAiMode: (mode: Chat['chat_mode']) => void;
  onToggleStar: (message: ChatMessage) => void;
  onReply: (message: ChatMessage) => void;
  /** Lets the AI assistant read an order from the chat. */
  onReadOrder: () => void;
  onBeginOrder: () => void;
  /** Puts a text into the composer. */
  onText: (text: string) => void;
  /** Called after something was sent, to scroll to the end of the chat. */
  onSent: () => void;
  onNavigateToPos?: () => void;
};

/** All sheets and dialogs of a chat, and what their buttons do. */
export function ChatSheets({
  chat,
  rows,
  sheets: { open, at, show, close },
  starred,
  onChange,
  onAiMode,
  onToggleStar,
  onReply,
  onReadOrder,
  onBeginOrder,
  onText,
  onSent,
  onNavigateToPos,
}: Props) {
  const canSell = canAccess('pos', useContext(OwnRightsContext));
  const catalogue = useCatalogue();
  const products = catalogue?.products ?? [];
  const staff = usePageData({
    active: true,
    read: fetchSalesmanStaff,
    fallbackError: 'Colleagues could not be loaded',
  });
  const afterSending = (sending: Promise<boolean>): void => void sending.then((done) => done && onSent());

  const afterMenuClosed = (start: (chat: Chat) => unknown): void =>
    void setTimeout(() => start(chat), MENU_CLOSE_MS);

  const attachmentActions: Record<AttachmentKey, () => void> = {
    camera: () => afterMenuClosed(sendCameraPhoto),
    gallery: () => afterMenuClosed(sendGalleryPhoto),
    document: () => afterMenuClosed(sendDocument),
    location: () => afterMenuClosed(() => askWhichLocationToSend(chat, onSent)),
    category_catalog: () => show('categories', true),
    catalog: () => show('products', true),
    payment: () => show('payment', true),
    order: onBeginOrder,
    quick_actions: () => show('quick', true),
    snippets: () => show('canned', true),
  };

  return (
    <>
      <AttachmentSheet {...at('attach')} onSelect={(key) => attachmentActions[key]()} />
      <MessageActionSheet
        {...at('message')}
        message={open.message ?? null}
        isStarred={!!open.message && starred.includes(starKeyOf(open.message))}
        onReact={(message, emoji) => void reactToMessage(chat, message, emoji)}
        onReply={onReply}
        onToggleStar={onToggleStar}
        onAiExtract={onReadOrder}
        onRetry={(message) => void retryMessage(message)}
        onRemove={removeMessage}
      />
      <OrderBuilderModal
        {...at('order')}
        chat={chat}
        products={products}
        note={open.order}
        onSendToPos={
          canSell
            ? (lines, agreed) =>
                void loadOrderIntoBill(chat, lines, products, () => onNavigateToPos?.(), agreed)
            : undefined
        }
        onSubmit={(lines, address, payment) => void shareOrder(chat, lines, { address, payment })}
      />
      <CatalogPickerModal
        {...at('products')}
        products={products}
        onSelectProduct={(product) => {
          close('products');
          afterSending(sendProductCard(chat, product));
        }}
      />
      <CategoryCardsPickerModal
        {...at('categories')}
        categories={catalogue?.categories ?? []}
        onSelectCategory={(name) => afterSending(sendCategory(chat, name))}
      />
      <QuickActionsPickerModal
        {...at('quick')}
        onAction={(key) => afterSending(sendReadyMessage(chat, key))}
      />
      <PaymentRequestModal
        {...at('payment')}
        to={chat.wa_id}
        banks={catalogue?.banks ?? []}
        onSend={(amount, bankId) => sendPaymentRequest(chat, amount, bankId)}
      />
      <CannedRepliesModal {...at('canned')} onSelect={onText} />
      {open.contact && (
        <ContactSheet
          {...at('contact')}
          chat={chat}
          messages={rows}
          onToggleAiMode={onAiMode}
          onMediaPress={(item) => show('media', item)}
        />
      )}
      <StarredMessagesModal
        {...at('starred')}
        messages={rows}
        starredIds={starred}
        onUnstar={onToggleStar}
        onMediaPress={(item) => show('media', item)}
      />
      <MediaPreviewModal {...at('media')} item={open.media ?? null} />
      <StaffAssignModal
        {...at('assign')}
        staff={staff}
        assignedId={chat.assigned_to}
        onAssign={(id, name) =>
          void assignChat(chat, id).then((done) => done && onChange({ assigned_to: id, assigned_name: name }))
        }
      />
      <AddNewContactModal
        {...at('newContact')}
        initialName={open.newContact?.name}
        initialPhone={open.newContact?.phone}
        onSave={(contact) => saveWebsiteGuest(chat, contact, onChange)}
      />
    </>
  );
}

type ContactProps = Omit<React.ComponentProps<typeof ContactDetailsModal>, 'details' | 'loading'> & {
  chat: Chat;
};

/** Loads the customer's details each time the sheet opens, and shows the cached ones while loading. */
function ContactSheet({ chat, ...sheet }: ContactProps) {
  const { wa_id } = chat;
  const [details, setDetails] = useState<ChatContactDetails | null>(null);
  const [isAsking, setAsking] = useState(true);
  useEffect(() => {
    let isOpen = true;
    void inboxStorage.getContactCache(wa_id).then((kept) => isOpen && setDetails((now) => now ?? kept));
    fetchWhatsAppContactDetails(wa_id)
      .then((fresh) => isOpen && setDetails(fresh))
      .catch(() => {})
      .finally(() => isOpen && setAsking(false));
    return () => {
      isOpen = false;
    };
  }, [wa_id]);
  return <ContactDetailsModal {...sheet} chat={chat} details={details} loading={isAsking && !details} />;
}
