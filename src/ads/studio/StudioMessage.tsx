import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { panel, SLATE_800 } from '../../foundation/look/formStyles';
import { FigureRow } from '../../foundation/kit/FigureRow';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import type { AdsPilotState } from '../adsRecords';
import { AI_VIOLET } from '../kit/adColors';
import { count, rupeesOrDash } from '../kit/adLabels';
import { FadeIn } from '../kit/FadeIn';
import { monthSales } from '../monthSales';
import type { AdsDraft } from '../plan/planRecords';
import { Chips } from './Chips';
import { ConfirmCard } from './ConfirmCard';
import { IdeasCard } from './IdeasCard';
import { PlanCard } from './PlanCard';
import { StepTrace } from './StepTrace';
import type { Studio } from './studio';
import type { AdsCard, AdsMessage, AdsStep } from './studioRecords';

/** State that messages need for their cards. */
export type MessageContext = {
  pilot: AdsPilotState | null;
  plans: Record<string, AdsDraft>;
  thoughts: Record<number, AdsStep[]>;
  /** Id of the message whose suggestions are shown; 0 for none. */
  suggesting: number;
};

type Props = {
  message: AdsMessage;
  context: MessageContext;
  studio: Studio;
  onPilotChanged: () => Promise<void>;
};

/** One message of the owner or the ads AI, with its cards. */
export function StudioMessage({ message, context, studio, onPilotChanged }: Props) {
  const { id, isOwners, text, cards } = message;
  if (isOwners)
    return (
      <View style={[styles.own, id < 0 && styles.pending]}>
        <Text style={styles.ownText}>{text}</Text>
      </View>
    );
  const thoughts = context.thoughts[id];
  return (
    <FadeIn style={styles.ai}>
      {thoughts && <Thoughts steps={thoughts} />}
      {!!text && <AiBubble text={text} />}
      {cards.map((card, nth) => (
        <Card key={nth} {...{ messageId: id, card, context, studio, onPilotChanged }} />
      ))}
    </FadeIn>
  );
}

export const AiBubble = ({ text }: { text: string }) => (
  <View style={styles.bubble}>
    <Text style={styles.text}>{text}</Text>
  </View>
);

function Thoughts({ steps }: { steps: AdsStep[] }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Pressable
        accessibilityRole="button"
        aria-expanded={isOpen}
        hitSlop={6}
        onPress={() => setOpen(!isOpen)}
        style={styles.thoughts}
      >
        <Icon name="cpu" size={13} color={AI_VIOLET} />
        <Text style={styles.thoughtsText}>
          {isOpen ? 'Soch chhupaiye' : `AI ki soch (${steps.length} kadam)`}
        </Text>
      </Pressable>
      {isOpen && <StepTrace steps={steps} isGoingOn={false} />}
    </>
  );
}

type CardProps = Omit<Props, 'message'> & { messageId: number; card: AdsCard };

function Card({ messageId, card, context, studio, onPilotChanged }: CardProps) {
  const { pilot, plans, suggesting } = context;
  switch (card.type) {
    case 'draft': {
      const plan = plans[card.draftId];
      return plan && <PlanCard plan={plan} onOpen={() => studio.openPlan(plan.id)} />;
    }
    case 'summary':
      return pilot && <SummaryCard pilot={pilot} />;
    case 'ideas':
      return <IdeasCard ideas={pilot?.ideas} onChanged={onPilotChanged} />;
    case 'confirm':
      return (
        <ConfirmCard
          messageId={messageId}
          question={card}
          onConfirm={(onNoAnswer) => studio.confirm(messageId, card, onNoAnswer)}
        />
      );
    case 'chips':
      return (
        suggesting === messageId && <Chips options={card.options} onPick={(text) => void studio.send(text)} />
      );
  }
}

/** The figures of the current month, even if the message is older. */
function SummaryCard({ pilot }: { pilot: AdsPilotState }) {
  const { orders, sales } = monthSales(pilot);
  return (
    <View style={styles.card}>
      <Text style={styles.caption}>Is mahine · Meta + Google</Text>
      <FigureRow
        items={[
          { label: 'Kharcha', value: rupeesOrDash(pilot.budget?.spent) },
          { label: 'Orders', value: count(orders) },
          { label: 'Bikri', value: rupeesOrDash(sales), tone: 'good' },
        ]}
      />
    </View>
  );
}

const WIDEST = 560;

const styles = StyleSheet.create({
  own: {
    alignSelf: 'flex-end',
    maxWidth: '82%',
    marginBottom: 14,
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: radius.md,
    borderBottomRightRadius: 4,
    backgroundColor: SLATE_800,
  },
  pending: { opacity: 0.7 },
  ownText: { ...type.text, color: colors.white },
  ai: { width: '100%', maxWidth: WIDEST, gap: 8, marginBottom: 14 },
  bubble: {
    ...panel,
    alignSelf: 'flex-start',
    maxWidth: '92%',
    paddingHorizontal: 14,
    paddingVertical: 10,
    borderRadius: radius.md,
    borderBottomLeftRadius: 4,
  },
  text: { ...type.text, color: colors.text },
  thoughts: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 6,
    minHeight: 32,
    paddingHorizontal: 11,
    borderRadius: 16,
    backgroundColor: colors.violetGround,
  },
  thoughtsText: { ...type.tag, color: AI_VIOLET },
  card: { ...panel, gap: 8, padding: 12 },
  caption: { ...type.tag, color: colors.textMuted },
});
