import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { type FeatherName, Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import { Photo } from '../../platform/Photo';
import { AI_VIOLET } from '../kit/adColors';
import { FadeIn } from '../kit/FadeIn';
import type { AdsStep } from './studioRecords';
import { lookupTable } from '../../foundation/texts/lookupTable';

type Props = {
  steps: AdsStep[];
  isGoingOn: boolean;
  /** The heading during the work, and the one after it. */
  doing?: string;
  done?: string;
  /** The icon after the work, instead of the AI's own. */
  doneIcon?: FeatherName;
};

/** Lists the steps of the ads AI's work. */
export const StepTrace = ({
  steps,
  isGoingOn,
  doing = 'AI kaam kar raha hai…',
  done = 'AI ki soch',
  doneIcon = 'cpu',
}: Props) => (
  <View style={styles.box}>
    <View style={styles.head}>
      {isGoingOn ? (
        <ActivityIndicator size="small" color={AI_VIOLET} />
      ) : (
        <Icon name={doneIcon} size={15} color={AI_VIOLET} />
      )}
      <Text aria-live="polite" style={styles.heading}>
        {isGoingOn ? doing : done}
      </Text>
    </View>
    {isGoingOn && !steps.length && <Text style={styles.detail}>Shuru ho raha hai…</Text>}
    {steps.map((step, nth) => (
      <StepRow key={step.id} step={step} live={isGoingOn && nth === steps.length - 1} />
    ))}
  </View>
);

const ICONS: Record<string, FeatherName | undefined> = lookupTable({
  think: 'cpu',
  data: 'database',
  pick: 'mouse-pointer',
  creative: 'image',
  budget: 'credit-card',
  areas: 'map-pin',
  google: 'search',
  build: 'tool',
  live: 'radio',
  check: 'shield',
  fix: 'check-square',
  pause: 'pause-circle',
  done: 'flag',
});

const MARKS: Record<string, { icon: FeatherName; color: string; text: string } | undefined> = lookupTable({
  ok: { icon: 'check-circle', color: colors.success, text: 'Done' },
  warn: { icon: 'alert-triangle', color: colors.warning, text: 'Warning' },
  bad: { icon: 'x-circle', color: colors.danger, text: 'Failed' },
});

/** One step of the work. While it is in progress (`live`), its result is not shown. */
export function StepRow({ step, live }: { step: AdsStep; live: boolean }) {
  const { kind, tone, title, detail, image } = step;
  const mark = live ? undefined : MARKS[tone];
  return (
    <FadeIn style={styles.row}>
      <View style={[styles.tile, live && styles.live]}>
        {live ? (
          <ActivityIndicator size={12} color={colors.white} />
        ) : (
          <Icon name={ICONS[kind] ?? 'circle'} size={12} color={colors.textSecondary} />
        )}
      </View>
      <View style={styles.texts}>
        <View style={styles.line}>
          <Text style={styles.title}>{title}</Text>
          {mark && (
            <View accessible role="img" aria-label={mark.text} style={styles.mark}>
              <Icon name={mark.icon} size={13} color={mark.color} />
            </View>
          )}
        </View>
        {!!detail && <Text style={styles.detail}>{detail}</Text>}
      </View>
      {!!image && (
        <View style={styles.picture}>
          <Photo url={image} />
        </View>
      )}
    </FadeIn>
  );
}

const styles = StyleSheet.create({
  box: {
    gap: 10,
    padding: 12,
    borderWidth: 1,
    borderColor: colors.violetLine,
    borderRadius: radius.sm,
    backgroundColor: colors.violetPale,
  },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 20 },
  heading: { flex: 1, ...type.button, color: AI_VIOLET },
  row: { flexDirection: 'row', gap: 8 },
  tile: {
    width: 22,
    height: 22,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.xs,
    backgroundColor: colors.border,
  },
  live: { backgroundColor: colors.indigo },
  texts: { flex: 1, gap: 1 },
  line: { flexDirection: 'row', gap: 6 },
  title: { flexShrink: 1, ...type.labelStrong, lineHeight: 20, color: colors.text },
  mark: { paddingTop: 4 },
  detail: { ...type.label, color: colors.textMuted },
  picture: {
    width: 32,
    height: 32,
    borderRadius: radius.xs,
    overflow: 'hidden',
    backgroundColor: colors.border,
  },
});
