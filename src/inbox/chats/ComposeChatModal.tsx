import { useState } from 'react';
import { tellMissing } from '../../foundation/alerts/alertStore';
import { Field } from '../../foundation/kit/Field';
import { FormSheet } from '../../foundation/kit/FormSheet';
import { readMobile, valueOr } from '../../foundation/texts/typed';
import { useSendOff } from '../writing/useSendOff';

type Props = {
  visible: boolean;
  /** Sends a first text to a number and opens its chat. Answers whether the text went out or waits to. */
  onSend: (number: string, text: string) => Promise<boolean>;
  onClose: () => void;
};

/** Writes to somebody who has no chat yet. Keep it mounted: what is typed stays until it is sent. */
export function ComposeChatModal({ visible, onSend, onClose }: Props) {
  const [number, setNumber] = useState('');
  const [text, setText] = useState('');
  const { busy, sendOff } = useSendOff(() => {
    setNumber('');
    setText('');
    onClose();
  });

  function send(): void {
    const to = valueOr(readMobile(number), '');
    const message = text.trim();
    if (!to) return tellMissing('Invalid Number', 'Please enter a valid 10-digit mobile number');
    if (!message) return tellMissing('Message empty', 'Please type a message');
    void sendOff(onSend(to, message));
  }

  return (
    <FormSheet
      visible={visible}
      title="Start New Chat"
      submitLabel="Send & Open Conversation"
      busy={busy}
      onClose={onClose}
      onSubmit={send}
    >
      <Field
        autoFocus
        label="Customer Mobile Number"
        value={number}
        onChange={setNumber}
        placeholder="e.g. 98220 12345"
        keyboardType="phone-pad"
        reads={readMobile}
      />
      <Field label="Message" value={text} onChange={setText} placeholder="Type your message…" multiline />
    </FormSheet>
  );
}
