import { Pressable, StyleSheet, View } from 'react-native';
import { ignoreStrayTaps } from '../../foundation/kit/strayTaps';
import { IconButton } from '../../foundation/kit/IconButton';
import { ROSE } from '../../foundation/kit/kitColors';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { statusTitle } from '../orderWords';
import type { AlertStaff } from './orderAlertsClient';
import { lookupTable } from '../../foundation/texts/lookupTable';

type Props = {
  person: AlertStaff;
  mode: string;
  /** The alert modes that the event allows. */
  modes: string[];
  /** The person's place in the ringing order, counted from 1; 0 if their phone does not ring. */
  turn?: { place: number; of: number };
  onMode: (mode: string) => void;
  onMove: (by: -1 | 1) => void;
};

const MODES: Record<string, { label: string; color: string } | undefined> = lookupTable({
  ring: { label: 'Ring', color: colors.success },
  quiet: { label: 'Banner', color: colors.primary },
  off: { label: 'Off', color: colors.textMuted },
});

function problemOf({ has_token, notifies }: AlertStaff): string {
  if (!has_token) return 'App login nahi — notification nahi jayega';
  return notifies ? '' : 'Phone par notifications band hain';
}

export function StaffAlertRow({ person, mode, modes, turn, onMode, onMove }: Props) {
  const { name, role, app_version: version } = person;
  const problem = problemOf(person);
  const move = (by: -1 | 1): void => {
    haptics.selection();
    onMove(by);
  };
  return (
    <View style={styles.row}>
      <View style={styles.head}>
        {turn && (
          <Text style={[styles.place, turn.place > 0 && styles.rings]}>
            {turn.place > 0 ? turn.place : '–'}
          </Text>
        )}
        <View style={styles.who}>
          <Text style={styles.name}>{name}</Text>
          <Text style={styles.role}>
            {statusTitle(role.toLowerCase())}
            {!!version && ` · v${version}`}
          </Text>
          {!!problem && <Text style={styles.problem}>{problem}</Text>}
        </View>
        {!!turn?.place && (
          <>
            <IconButton
              icon="arrow-up"
              label={`${name} rings earlier`}
              disabled={turn.place === 1}
              onPress={() => move(-1)}
            />
            <IconButton
              icon="arrow-down"
              label={`${name} rings later`}
              disabled={turn.place === turn.of}
              onPress={() => move(1)}
            />
          </>
        )}
      </View>
      <View accessibilityRole="radiogroup" accessibilityLabel={name} style={styles.modes}>
        {modes.map((one) => {
          const { label, color } = MODES[one] ?? { label: one, color: colors.textMuted };
          const on = one === mode;
          return (
            <Pressable
              key={one}
              accessibilityRole="radio"
              accessibilityLabel={`${label}, ${name}`}
              aria-checked={on}
              // Ignores a stray tap, which would stop a colleague's phone from ringing without anybody noticing.
              onPress={ignoreStrayTaps(() => {
                haptics.selection();
                onMode(one);
              })}
              style={[styles.mode, on && { backgroundColor: color }]}
            >
              <Text style={[styles.modeText, on && styles.modeOn]}>{label}</Text>
            </Pressable>
          );
        })}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { gap: 10, paddingVertical: 13, borderBottomWidth: 1, borderBottomColor: colors.borderLight },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  place: {
    width: 24,
    ...type.total,
    textAlign: 'center',
    color: colors.textFaint,
  },
  rings: { color: colors.success },
  who: { flex: 1, gap: 1 },
  name: { ...type.name, color: colors.text },
  role: { ...type.label, color: colors.textMuted },
  problem: { ...type.label, color: ROSE },
  modes: {
    flexDirection: 'row',
    gap: 4,
    padding: 4,
    borderRadius: radius.sm,
    backgroundColor: colors.surfaceMuted,
  },
  mode: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 38,
    borderRadius: radius.field,
  },
  modeText: { ...type.labelStrong, color: colors.textSecondary },
  modeOn: { color: colors.white },
});
