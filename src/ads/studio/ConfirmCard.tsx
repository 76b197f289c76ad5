import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { panel } from '../../foundation/look/formStyles';
import { Problem } from '../../foundation/kit/Problem';
import { rupees } from '../../foundation/texts/amounts';
import { Text } from '../../foundation/kit/Text';
import { reasonOf } from '../../foundation/requests/failures';
import { colors, type } from '../../foundation/look/tokens';
import { useOneAtATime } from '../../foundation/turns/useOneAtATime';
import { AdButton } from '../kit/AdButton';
import { SILENCE } from '../useAdWork';
import type { Question } from './studio';

type Props = { messageId: number; question: Question; onConfirm: (onSilence: () => void) => Promise<void> };

/** Asks the owner to confirm a new budget, or a pause of all the AI's ads. */
export function ConfirmCard({ messageId, question: { action, monthly, done }, onConfirm }: Props) {
  const { running, start } = useOneAtATime(`ad question ${messageId} ${action}`);
  const [isDone, setDone] = useState(false);
  const [problem, setProblem] = useState('');
  const setsBudget = action === 'set_budget';

  async function confirm(): Promise<void> {
    setProblem('');
    try {
      await onConfirm(() => setProblem(SILENCE));
      setProblem('');
      setDone(true);
    } catch (error) {
      setProblem(reasonOf(error, 'Could not do that.'));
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
      <Problem text={problem} />
    </View>
  );
}

const styles = StyleSheet.create({
  card: { ...panel, gap: 10, padding: 12 },
  question: { ...type.name, color: colors.text },
  button: { alignSelf: 'flex-start' },
  done: { ...type.name, color: colors.success },
});
