import { StyleSheet, View } from 'react-native';
import { AD_BILLING_PAGE } from '../../foundation/config';
import { Icon } from '../../foundation/kit/Icon';
import { Panel } from '../../foundation/kit/Panel';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { openOutsideLink } from '../../foundation/links/outsideLinks';
import { colors, type } from '../../foundation/look/tokens';
import { rupeesOrDash } from '../kit/adLabels';
import { PlatformDot } from '../kit/PlatformDot';
import type { ControlProps } from './ControlsTab';

/** Below this balance, in rupees, Meta's ads will soon stop. */
const LOW_WALLET = 300;

/** Shows whether the shop's Meta and Google accounts are connected, and the balance of a prepaid one. */
export function AccountsPanel({ pilot: { budget } }: ControlProps) {
  const accounts = [
    ['meta', 'Meta', budget?.metaConnected],
    ['google', 'Google', budget?.googleConnected],
  ] as const;
  const wallet = budget?.wallet ?? null;
  const ink = wallet !== null && wallet < LOW_WALLET ? colors.danger : colors.text;
  return (
    <Panel title="Accounts">
      {accounts.map(([platform, name, isConnected]) => (
        <View key={platform} style={styles.row}>
          <PlatformDot platform={platform} />
          <Text style={styles.name}>{name}</Text>
          <Text style={[styles.state, { color: isConnected ? colors.success : colors.danger }]}>
            {isConnected ? 'Connected' : 'Not connected'}
          </Text>
        </View>
      ))}
      {wallet !== null && (
        <View style={styles.row}>
          <Icon name="credit-card" size={16} color={ink} />
          <Text style={[styles.name, { color: ink }]}>Meta wallet {rupeesOrDash(wallet)}</Text>
          <SoftButton
            icon="external-link"
            text="Recharge"
            onPress={() => void openOutsideLink(AD_BILLING_PAGE)}
          />
        </View>
      )}
      <Text style={styles.note}>
        Account connect / badalna owner panel (web) → Ads → More → Connections se hota hai.
      </Text>
    </Panel>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 44 },
  name: { flex: 1, ...type.name, color: colors.text },
  state: type.labelStrong,
  note: { marginTop: 8, ...type.label, color: colors.textMuted },
});
