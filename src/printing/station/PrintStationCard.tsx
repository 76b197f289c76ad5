import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { field } from '../../foundation/look/formStyles';
import { Hint } from '../../foundation/kit/Hint';
import { Panel } from '../../foundation/kit/Panel';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Switch } from '../../foundation/kit/Switch';
import { Text } from '../../foundation/kit/Text';
import { TextInput } from '../../foundation/kit/TextInput';
import { useLatestOnlyGuard } from '../../foundation/data/latestOnlyGuard';
import { colors, spacing, type } from '../../foundation/look/tokens';
import { checkPrinter } from './checkPrinter';
import {
  loadStationSettings,
  saveStationSettings,
  type StationSettings,
  useStationSettings,
  useWaitingSlips,
  waitingSlipsText,
} from './stationSettings';

/** The settings with which this phone prints the shop's slips. Renders nothing until they have been read. */
export function PrintStationCard() {
  const { settings } = useStationSettings();
  useEffect(() => void loadStationSettings(), []);
  return settings && <Card settings={settings} />;
}

function Card({ settings }: { settings: StationSettings }) {
  const { enabled, host, port } = settings;
  const [checking, setChecking] = useState(false);
  const [found, setFound] = useState<boolean | null>(null);
  const checks = useLatestOnlyGuard();
  const waiting = waitingSlipsText(useWaitingSlips());

  async function check(): Promise<void> {
    const isNewest = checks.startRequest();
    setFound(null);
    setChecking(true);
    const answers = await checkPrinter(host, port);
    if (!isNewest()) return;
    setFound(answers);
    setChecking(false);
  }

  function change(text: string): void {
    // The last result was for another address.
    checks.drop();
    setChecking(false);
    setFound(null);
    saveStationSettings({ ...settings, host: text.trim() });
  }

  return (
    <Panel>
      <View style={styles.row}>
        <View style={styles.texts}>
          <Text accessibilityRole="header" style={styles.title}>
            Print Station
          </Text>
          <Hint text="Prints Orders And Bills On The Counter Printer When The Shop PC Is Off. Keep The App Open On This Phone." />
        </View>
        <Switch
          label="Print Station"
          on={enabled}
          onChange={(on) => saveStationSettings({ ...settings, enabled: on })}
        />
      </View>
      <View style={styles.row}>
        <TextInput
          accessibilityLabel="Printer IP"
          value={host}
          onChangeText={change}
          placeholder="Printer IP"
          placeholderTextColor={colors.textFaint}
          keyboardType="numbers-and-punctuation"
          autoCapitalize="none"
          autoCorrect={false}
          style={[field, styles.address]}
        />
        <SoftButton icon="wifi" text="Check" busy={checking} disabled={!host} onPress={() => void check()} />
      </View>
      {enabled && !!waiting && (
        <Text accessibilityRole="alert" style={[styles.result, styles.missing]}>
          {waiting}
        </Text>
      )}
      {found !== null && (
        <Text accessibilityRole="alert" style={[styles.result, !found && styles.missing]}>
          {found ? 'Printer Found On Wi-Fi' : 'Printer Not Reachable. Is This Phone On The Shop Wi-Fi?'}
        </Text>
      )}
    </Panel>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: spacing.md },
  texts: { flex: 1, gap: 2, marginBottom: 10 },
  title: { ...type.heading, color: colors.text },
  address: { flex: 1, minHeight: 42 },
  result: { marginTop: 10, ...type.labelStrong, color: colors.successStrong },
  missing: { color: colors.danger },
});
