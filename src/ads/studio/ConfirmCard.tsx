/*
 * Shows a yes-or-nothing question in the chat and carries out the answer through `onConfirm`. A
 * press runs `confirm` under a named lock, and the card then shows either that it is done or a
 * problem with the button still there.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { panel } from '../../foundation/look/formStyles';
import { InlineError } from '../../foundation/kit/InlineError';
import { rupees } from '../../foundation/texts/amounts';
import { Text } from '../../foundation/kit/Text';
import { describeError } from '../../foundation/requests/failures';
import { colors, type } from '../../foundation/look/tokens';
import { useNamedLock } from '../../foundation/turns/useNamedLock';
import { AdButton } from '../kit/AdButton';
import { NO_ANSWER_TEXT } from '../useAdChanges';
import type { ConfirmQuestion } from './studio';

type Props = {
  messageId: number;
  question: ConfirmQuestion;
  /**
   * Must reject on failure, because resolving marks the question as done. It may call `onNoAnswer`
   * while it is still working.
   */
  onConfirm: (onNoAnswer: () => void) => Promise<void>;
};

/** Asks the owner to confirm a new budget, or a pause of all the AI's ads. */
export function ConfirmCard({ messageId, question: { action, monthly, done }, onConfirm }: Props) {
  // The name includes the action and the amount, so different questions in one message do not
  // share a lock.
  const { running, start } = useNamedLock(`ad question ${messageId} ${action} ${monthly}`);
  // Covers the time until `question.done` says the same. Either one removes the button, so the
  // question cannot be confirmed again here.
  const [isDone, setDone] = useState(false);
  const [problem, setProblem] = useState('');
  const setsBudget = action === 'set_budget';

  async function confirm(): Promise<void> {
    setProblem('');
    try {
      await onConfirm(() => setProblem(NO_ANSWER_TEXT));
      // Removes the text that `onNoAnswer` may have set in the meantime, since the change has
      // worked after all.
      setProblem('');
      setDone(true);
    } catch (error) {
      // `isDone` stays false, so the owner can press again.
      setProblem(describeError(error, 'Could not do that.'));
    }
  }

  return (
    <View style={styles.card}>
      <Text style={styles.question}>
        {setsBudget ? `Monthly budget ${rupees(monthly)} set karun?` : 'Saari AI ads rok doon?'}
      </Text>
      {done || isDone ? (
        <Text style={styles.done}>✓ Ho gaya</Text>
      ) : (
        <AdButton
          kind={action === 'pause_all' ? 'danger' : 'dark'}
          icon="check"
          text={setsBudget ? 'Haan, Set Karo' : 'Haan, Roko'}
          busy={running}
          style={styles.button}
          onPress={() => void start(confirm)}
        />
      )}
      <InlineError text={problem} />
    </View>
  );
}

const styles = StyleSheet.create({
  card: { ...panel, gap: 10, padding: 12 },
  question: { ...type.name, color: colors.text },
  button: { alignSelf: 'flex-start' },
  done: { ...type.name, color: colors.success },
});
