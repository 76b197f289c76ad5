/*
 * Lists a few ideas and lets the owner carry out those that have a button. A press first checks
 * whether the idea is still listed, then requests it, reports the outcome and has the ideas
 * reloaded. An idea's absence from a fresh pilot state is the sign that it was dealt with. The
 * outcome is held by the card and not by the row, because the row can vanish with the reload.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { panel } from '../../foundation/look/formStyles';
import { Hint } from '../../foundation/kit/Hint';
import { Icon } from '../../foundation/kit/Icon';
import { useLayoutShiftOnUnmount } from '../../foundation/kit/strayTaps';
import { Text } from '../../foundation/kit/Text';
import { changeAndVerify } from '../../foundation/requests/changeAndVerify';
import { describeError } from '../../foundation/requests/failures';
import { colors, type } from '../../foundation/look/tokens';
import { useNamedLock } from '../../foundation/turns/useNamedLock';
import type { AdsPilotState } from '../adsRecords';
import { AdButton } from '../kit/AdButton';
import { getPilotState, ideaAction } from '../pilotClient';
import { NO_ANSWER_TEXT } from '../useAdChanges';
import { lookupTable } from '../../foundation/texts/lookupTable';

type Idea = AdsPilotState['ideas'][number];

/** Button texts for the ideas that the AI can carry out. All other ideas are only shown. */
const ACTIONS: Record<string, string | undefined> = lookupTable({
  add_post: 'Is post ki ad chalao',
  fix_google_geo: 'Theek karo',
});
/**
 * Further ideas are not mentioned, but move up when an earlier one leaves the list.
 */
const MAX_IDEAS = 4;

type Props = {
  /** Undefined until they have loaded. */
  ideas: Idea[] | undefined;
  /** Called after an idea was carried out. Resolves when the ideas have been reloaded. */
  onChanged: () => Promise<void>;
};

/** Lists the AI's ideas for the ads. */
export function IdeasCard({ ideas, onChanged }: Props) {
  const [outcome, setOutcome] = useState('');
  return (
    <View style={styles.card}>
      <View style={styles.line}>
        <Icon name="zap" size={15} color={colors.warning} />
        <Text style={styles.heading}>Ideas</Text>
      </View>
      {!!outcome && (
        <Text accessibilityRole="alert" style={styles.outcome}>
          {outcome}
        </Text>
      )}
      {!ideas?.length && <Hint text={ideas ? 'Abhi koi naya idea nahi.' : 'Ideas abhi load nahi hue.'} />}
      {ideas?.slice(0, MAX_IDEAS).map((idea) => (
        <IdeaRow key={idea.id} idea={idea} onOutcome={setOutcome} onChanged={onChanged} />
      ))}
    </View>
  );
}

type RowProps = Pick<Props, 'onChanged'> & { idea: Idea; onOutcome: (text: string) => void };

function IdeaRow({ idea: { id, title, detail, action }, onOutcome, onChanged }: RowProps) {
  // Named after the idea, so one row being busy does not occupy the others.
  const { running, start } = useNamedLock(`ad idea ${id}`);
  // Undefined for an action that is not in the table, which leaves the row without a button.
  const text = ACTIONS[action];
  // When a row goes away, the rows below move up, and a tap meant for one idea could land on the
  // button of another.
  useLayoutShiftOnUnmount();

  // The lock runs this from start to end. The first check sits inside the `try`, so if it fails,
  // nothing has been requested and the error becomes the outcome.
  async function act(): Promise<void> {
    // Stands if `send` gets no answer but the idea turns out to be gone, or if the answer is an
    // empty text.
    let outcome = 'Ho gaya.';
    // Reads the state anew instead of using the `ideas` prop, which may be outdated. An empty list
    // counts as gone.
    const isGone = async (): Promise<boolean> =>
      (await getPilotState()).ideas.every((other) => other.id !== id);
    async function send(): Promise<void> {
      outcome = (await ideaAction(id)) || outcome;
    }
    try {
      // An earlier press may have been carried out after its answer was given up. Sent again, its ad would run twice.
      if (await isGone()) outcome = 'Yeh idea ab list mein nahi hai.';
      else await changeAndVerify(send, isGone, () => onOutcome(NO_ANSWER_TEXT));
    } catch (error) {
      outcome = describeError(error, 'Could not do that.');
    }
    // Replaces `NO_ANSWER_TEXT` if that was shown in between. It comes before the reload, so the
    // owner does not have to wait for the list to learn the result.
    onOutcome(outcome);
    // Awaited so that `act` is not over while the old list, with this idea's button, is still on
    // the screen. It also runs after a failure, when the list may have changed anyway.
    await onChanged();
  }

  return (
    <View style={styles.idea}>
      <Text style={styles.title}>{title}</Text>
      {!!detail && <Hint text={detail} />}
      {!!text && (
        <AdButton
          kind="dark"
          icon="zap"
          text={text}
          label={`${text}: ${title}`}
          busy={running}
          style={styles.button}
          onPress={() => void start(act)}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { ...panel, gap: 10, padding: 12 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  heading: { ...type.heading, color: colors.text },
  outcome: { ...type.labelStrong, color: colors.primary },
  idea: { gap: 2, paddingTop: 10, borderTopWidth: 1, borderTopColor: colors.borderLight },
  title: { ...type.labelStrong, color: colors.text },
  button: { alignSelf: 'flex-start', height: 36, marginTop: 6 },
});
