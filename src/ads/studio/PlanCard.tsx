import { Pressable, StyleSheet, View } from 'react-native';
import { panel } from '../../foundation/look/formStyles';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import { Photo } from '../../platform/Photo';
import { AI_VIOLET, PLATFORM_COLORS } from '../kit/adColors';
import { rupeesOrDash } from '../kit/adLabels';
import type { AdsDraft } from '../plan/planRecords';
import { PLAN_STATES, planDailyCost } from '../plan/planRules';

const MAX_PICTURES = 4;

const STATES = {
  ...PLAN_STATES,
  draft: { ...PLAN_STATES.draft, text: 'Plan · Not live' },
  failed: { ...PLAN_STATES.failed, text: 'Not published' },
};

/** A campaign plan in the chat. */
export function PlanCard({ plan, onOpen }: { plan: AdsDraft; onOpen: () => void }) {
  const { status, spec } = plan;
  const state = STATES[status];
  const hasSearch = !!spec.google?.enabled;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`Plan ${spec.name}, ${state.text}`}
      onPress={onOpen}
      style={({ pressed }) => [styles.card, (pressed || status === 'discarded') && { opacity: 0.6 }]}
    >
      <View style={styles.head}>
        <Icon name="clipboard" size={14} color={AI_VIOLET} />
        <Text style={styles.kicker}>AI Campaign Plan</Text>
        <Text style={[styles.state, { color: state.color }]}>{state.text}</Text>
      </View>
      <Text numberOfLines={1} style={styles.name}>
        {spec.name}
      </Text>
      <View style={styles.pictures}>
        {spec.ads.slice(0, MAX_PICTURES).map(({ key, image }) => (
          <View key={key} style={styles.picture}>
            {!!image && <Photo url={image} />}
          </View>
        ))}
        {hasSearch && (
          <View style={[styles.picture, styles.search]}>
            <Icon name="search" size={18} color={colors.white} />
          </View>
        )}
      </View>
      <View style={styles.head}>
        <Text style={styles.cost}>
          {rupeesOrDash(planDailyCost(spec))}/day · {spec.ads.length} ads{hasSearch && ' + Google'}
        </Text>
        <Text style={styles.open}>Kholiye ›</Text>
      </View>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  card: { ...panel, gap: 8, padding: 12, borderLeftWidth: 4, borderLeftColor: AI_VIOLET },
  head: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  kicker: { flex: 1, ...type.tag, color: AI_VIOLET },
  state: type.tag,
  name: { ...type.heading, color: colors.text },
  pictures: { flexDirection: 'row', gap: 6 },
  picture: {
    width: 48,
    height: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.field,
    overflow: 'hidden',
    backgroundColor: colors.border,
  },
  search: { backgroundColor: PLATFORM_COLORS.google },
  cost: { flex: 1, ...type.textSmall, color: colors.textSecondary },
  open: { ...type.button, color: colors.primary },
});
