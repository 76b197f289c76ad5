import { showWarningAlert } from '../../foundation/alerts/alertStore';
import { useForm } from '../../foundation/forms/useForm';
import { Field } from '../../foundation/kit/Field';
import { FormSheet } from '../../foundation/kit/FormSheet';
import { readChatNumber, valueOr } from '../../foundation/texts/typedInput';
import { useCloseWhenDone } from '../writing/useCloseWhenDone';

type Props = {
  visible: boolean;
  /** Sends the first message to a number and opens its chat. Resolves to true if the message was sent or queued. */
  onSend: (number: string, text: string) => Promise<boolean>;
  onClose: () => void;
};

/** Sheet for starting a chat with a new number. */
export const ComposeChatModal = ({ visible, ...sheet }: Props) => visible && <ComposeSheet {...sheet} />;

function ComposeSheet({ onSend, onClose }: Omit<Props, 'visible'>) {
  const form = useForm({
    draftKey: 'new chat',
    record: { number: '', text: '' },
    readLatest: null,
    keepsInputOnClose: true,
  });
  const { number, text } = form.now;
  const { busy, closeWhenDone } = useCloseWhenDone(onClose);

  function send(): void {
    const to = valueOr(readChatNumber(number), '');
    const message = text.trim();
    if (!to) return showWarningAlert('Invalid Number', 'Please enter a valid 10-digit mobile number');
    if (!message) return showWarningAlert('Message empty', 'Please type a message');
    void closeWhenDone(form.save(() => onSend(to, message)));
  }

  return (
    <FormSheet
      form={form}
      title="Start New Chat"
      submitLabel="Send & Open Conversation"
      busy={busy}
      onClose={onClose}
      onSubmit={send}
    >
      <Field
        autoFocus
        label="Customer Mobile Number"
        {...form.field('number')}
        placeholder="e.g. 98220 12345"
        reads={readChatNumber}
      />
      <Field label="Message" {...form.field('text')} placeholder="Type your message…" multiline />
    </FormSheet>
  );
}
