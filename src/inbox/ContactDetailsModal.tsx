import type { ReactElement, ReactNode } from 'react';
import {
  ActivityIndicator,
  FlatList,
  Pressable,
  ScrollView,
  StyleSheet,
  useWindowDimensions,
  View,
} from 'react-native';
import { showErrorAlert, showSuccessAlert } from '../foundation/alerts/alertStore';
import { panel } from '../foundation/look/formStyles';
import { BottomSheet } from '../foundation/kit/BottomSheet';
import { Hint } from '../foundation/kit/Hint';
import { type FeatherName, Icon } from '../foundation/kit/Icon';
import { IconButton } from '../foundation/kit/IconButton';
import { KpiStrip } from '../foundation/kit/KpiStrip';
import { SheetHeader } from '../foundation/kit/SheetHeader';
import { SideBySide } from '../foundation/kit/SideBySide';
import { SoftButton } from '../foundation/kit/SoftButton';
import { Text } from '../foundation/kit/Text';
import { TitleAndSubtitle } from '../foundation/kit/TitleAndSubtitle';
import { rupees } from '../foundation/texts/amounts';
import { num } from '../foundation/texts/numbers';
import { openTelephone } from '../foundation/links/outsideLinks';
import { colors, radius, SCREEN_X, tabularDigits, type } from '../foundation/look/tokens';
import { clipboard } from '../platform/clipboard';
import { Photo } from '../platform/Photo';
import { chatPhoneNumber } from './chatCustomer';
import type { Chat, ChatMessage } from './chatRecords';
import { customerName } from './chats/chatList';
import { ChatFace } from './chats/ChatListItem';
import { toWaId } from './conversation';
import type { ChatContactDetails } from './inboxClient';
import type { MediaPreviewItem } from './messages/mediaPreview';
import { isSharedMedia, sharedMediaItem } from './messages/sharedMedia';

type Props = {
  visible: boolean;
  chat: Chat | null;
  /** Null until loaded. */
  details: ChatContactDetails | null;
  messages?: readonly ChatMessage[];
  loading: boolean;
  onToggleAiMode: (mode: Chat['chat_mode']) => void;
  onMediaPress: (item: MediaPreviewItem) => void;
  onClose: () => void;
};

async function call(number: string): Promise<void> {
  if (!(await openTelephone(`+${number}`))) showErrorAlert('Call Failed', 'This device cannot make calls.');
}

const copy = (number: string): Promise<void> =>
  clipboard.copy(`+${number}`).then(
    () => showSuccessAlert('Copied', `+${number} copied to clipboard`),
    () => showErrorAlert('Copy Failed', 'The number could not be copied.'),
  );

/** Sheet with everything on record about the customer of a chat. */
export function ContactDetailsModal({
  visible,
  chat,
  details,
  messages = [],
  loading,
  onToggleAiMode,
  onMediaPress,
  onClose,
}: Props) {
  const screen = useWindowDimensions();
  if (!visible || !chat) return null;
  const number = chatPhoneNumber(chat);
  const isAi = chat.chat_mode === 'ai';
  return (
    <BottomSheet visible onClose={onClose} style={{ maxHeight: screen.height * 0.88 }}>
      <SheetHeader title="Contact Details" onClose={onClose} />
      <ScrollView style={styles.scroll} contentContainerStyle={styles.content}>
        <View style={styles.person}>
          <ChatFace chat={chat} size={56} name={customerName(chat)} />
          <View style={styles.texts}>
            <Text style={styles.name}>{customerName(chat)}</Text>
            {!!number && <Text style={styles.number}>+{number}</Text>}
            {!!chat.lead_stage && (
              <Text style={styles.stage}>{chat.lead_stage.replace('_', ' ').toUpperCase()}</Text>
            )}
          </View>
        </View>
        {!!number && (
          <SideBySide>
            <SoftButton icon="phone" text="Call" onPress={() => void call(number)} />
            <SoftButton icon="copy" text="Copy Number" onPress={() => void copy(number)} />
          </SideBySide>
        )}
        <View style={[panel, styles.ai]}>
          <TitleAndSubtitle
            title="🤖 AI Auto-Reply"
            sub={isAi ? 'AI agent answers this chat' : 'Salesman handles this chat'}
            strong
          />
          <SoftButton
            icon="zap"
            text={isAi ? 'Turn OFF' : 'Turn ON'}
            color={isAi ? colors.danger : colors.upiPurple}
            background={isAi ? colors.dangerSoft : colors.upiSoft}
            onPress={() => onToggleAiMode(isAi ? 'human' : 'ai')}
          />
        </View>
        {loading ? (
          <ActivityIndicator accessibilityLabel="Loading" color={colors.primary} style={styles.loading} />
        ) : (
          <>
            <CustomerFigures of={details?.customer} />
            <SharedMedia messages={messages.filter(isSharedMedia)} onPress={onMediaPress} />
            {details ? (
              <CustomerLists details={details} />
            ) : (
              <Hint text="What is known of this customer could not be loaded." />
            )}
          </>
        )}
      </ScrollView>
    </BottomSheet>
  );
}

function CustomerFigures({ of }: { of: ChatContactDetails['customer'] | undefined }) {
  if (!of) return null;
  const due = num(of.credit_balance);
  return (
    <KpiStrip
      items={[
        { label: 'Orders', value: String(num(of.order_count)) },
        { label: 'Spent', value: rupees(num(of.total_spent)) },
        {
          label: due < 0 ? 'Advance' : 'Current Due',
          value: rupees(Math.abs(due)),
          tone: due > 0 ? colors.danger : undefined,
        },
      ]}
    />
  );
}

/** A titled section; renders nothing if it has no entries. */
const Section = ({ title, children }: { title: string; children: ReactNode[] | ReactElement }) =>
  Array.isArray(children) && !children.length ? null : (
    <View style={{ gap: 6 }}>
      <Text accessibilityRole="header" style={styles.title}>
        {title.toUpperCase()}
      </Text>
      {children}
    </View>
  );

type SharedProps = { messages: ChatMessage[]; onPress: Props['onMediaPress'] };

function SharedMedia({ messages, onPress }: SharedProps) {
  if (!messages.length) return null;
  return (
    <Section title={`Shared Media & Docs (${messages.length})`}>
      <FlatList
        horizontal
        data={messages}
        keyExtractor={({ id, created_at }) => String(id || created_at)}
        showsHorizontalScrollIndicator={false}
        contentContainerStyle={{ gap: 8 }}
        renderItem={({ item }) => <SharedTile message={item} onPress={onPress} />}
      />
    </Section>
  );
}

function SharedTile({ message, onPress }: { message: ChatMessage; onPress: Props['onMediaPress'] }) {
  const item = sharedMediaItem(message);
  const name = message.message || 'Doc';
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={item?.type === 'image' ? 'Photo' : name}
      disabled={!item}
      onPress={() => item && onPress(item)}
      style={styles.tile}
    >
      {item?.type === 'image' ? (
        <Photo url={item.url} />
      ) : (
        <>
          <Icon name="file-text" size={22} color={colors.textMuted} />
          <Text numberOfLines={1} style={styles.tileText}>
            {name}
          </Text>
        </>
      )}
    </Pressable>
  );
}

type LineProps = { icon: FeatherName; text: string; sub?: string; amount?: number; children?: ReactNode };

const Line = ({ icon, text, sub, amount, children }: LineProps) => (
  <View style={styles.line}>
    <Icon name={icon} size={16} color={colors.textMuted} />
    <View style={styles.texts}>
      <Text style={styles.text}>{text}</Text>
      {!!sub && <Hint text={sub} />}
    </View>
    {amount !== undefined && <Text style={styles.amount}>{rupees(amount)}</Text>}
    {children}
  </View>
);

// Indexes are safe as keys here: the order never changes, and the back office may list the same entry twice.
/* oxlint-disable react/no-array-index-key */
const CustomerLists = ({
  details: { addresses, sameHome, orders, bills },
}: {
  details: ChatContactDetails;
}) => (
  <>
    <Section title="Saved Addresses">
      {addresses.map((address, nth) => (
        <Line key={nth} icon="map-pin" text={address}>
          {nth === 0 && <Text style={styles.stage}>DEFAULT</Text>}
        </Line>
      ))}
    </Section>
    <Section title="Same Home / Family">
      {sameHome.map(({ name, mobile }, nth) => {
        const number = toWaId(mobile);
        return (
          <Line key={nth} icon="user" text={name || 'Family'} sub={number && `+${number}`}>
            {!!number && (
              <IconButton
                icon="phone"
                label={`Call ${name || 'Family'}`}
                color={colors.primary}
                background={colors.primarySoft}
                onPress={() => void call(number)}
              />
            )}
          </Line>
        );
      })}
    </Section>
    <Section title="Recent Orders">
      {orders.map(({ id, status, total_amount }) => (
        <Line key={id} icon="package" text={`#${id} · ${status}`} amount={num(total_amount)} />
      ))}
    </Section>
    <Section title="Recent Bills">
      {bills.map(({ bill_no, total_amount }) => (
        <Line key={bill_no} icon="file-text" text={bill_no} amount={num(total_amount)} />
      ))}
    </Section>
  </>
);
/* oxlint-enable react/no-array-index-key */

const styles = StyleSheet.create({
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { gap: 12, padding: SCREEN_X },
  person: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  texts: { flex: 1, gap: 2 },
  name: { ...type.title, color: colors.text },
  number: { ...tabularDigits, ...type.textSmall, color: colors.textSecondary },
  stage: {
    alignSelf: 'flex-start',
    paddingHorizontal: 8,
    paddingVertical: 2,
    borderRadius: radius.xs,
    overflow: 'hidden',
    ...type.badge,
    color: colors.primaryStrong,
    backgroundColor: colors.primarySoft,
  },
  ai: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 12,
    backgroundColor: colors.violetPale,
  },
  loading: { paddingVertical: 24 },
  title: { ...type.tag, letterSpacing: 0.6, color: colors.textMuted },
  tile: {
    width: 84,
    height: 84,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    paddingHorizontal: 6,
    borderRadius: radius.sm,
    overflow: 'hidden',
    backgroundColor: colors.surfaceMuted,
  },
  tileText: { ...type.label, color: colors.textSecondary },
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 40,
    paddingVertical: 6,
    borderBottomWidth: 1,
    borderBottomColor: colors.borderLight,
  },
  text: { ...type.textSmall, color: colors.text },
  amount: { ...tabularDigits, ...type.name, color: colors.text },
});
