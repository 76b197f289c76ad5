import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { Hint } from '../../foundation/kit/Hint';
import { Panel } from '../../foundation/kit/Panel';
import { Text } from '../../foundation/kit/Text';
import { isTablet } from '../../foundation/look/tablet';
import { colors, radius, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { FESTIVAL_THEMES } from './festivalThemes';

type Props = {
  /** The key of the theme that the web store has now. */
  active: string;
  onPick: (key: string) => Promise<unknown>;
};

/** Chooses the web store's theme for the season. A tap changes the live website. */
export function ThemePanel({ active, onPick }: Props) {
  const [saving, setSaving] = useState('');

  async function pick(key: string): Promise<void> {
    haptics.selection();
    setSaving(key);
    await onPick(key);
    setSaving('');
  }

  return (
    <Panel title="Festival Theme">
      <Hint text="The website's look for the season — colours, hero and festive shelf. Changes the live site at once." />
      <View accessibilityRole="radiogroup" style={styles.themes}>
        {FESTIVAL_THEMES.map(({ key, name, dates, color }) => {
          const on = key === active;
          return (
            <Pressable
              key={key}
              accessibilityRole="radio"
              accessibilityLabel={name}
              aria-checked={on}
              aria-busy={key === saving}
              disabled={on || !!saving}
              onPress={() => void pick(key)}
              style={({ pressed }) => [
                styles.theme,
                isTablet && styles.half,
                on && styles.on,
                pressed && styles.pressed,
              ]}
            >
              <View style={[styles.swatch, { backgroundColor: color }]} />
              <View style={styles.texts}>
                <Text style={styles.name}>{name}</Text>
                <Text numberOfLines={1} style={styles.dates}>
                  {dates}
                </Text>
              </View>
              {(on || key === saving) && (
                <Text style={[styles.state, on && styles.active]}>{on ? 'Active' : 'Saving…'}</Text>
              )}
            </Pressable>
          );
        })}
      </View>
    </Panel>
  );
}

const styles = StyleSheet.create({
  themes: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    rowGap: 8,
    marginTop: 12,
  },
  theme: {
    width: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 58,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radius.sm,
  },
  half: { width: '49%' },
  on: { borderColor: colors.primary, backgroundColor: colors.primarySoft },
  pressed: { backgroundColor: colors.surfaceSoft },
  swatch: { width: 28, height: 28, borderRadius: 14 },
  texts: { flex: 1, gap: 1 },
  name: { ...type.name, color: colors.text },
  dates: { ...type.label, color: colors.textMuted },
  state: { ...type.tag, color: colors.textMuted },
  active: { color: colors.primaryStrong },
});
