import { StyleSheet, View } from 'react-native';
import { Hint } from '../../foundation/kit/Hint';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';
import { money } from '../kit/adLabels';
import { BudgetBox } from '../kit/BudgetBox';
import type { AdsDraft } from './planRecords';

type Props = {
  plan: AdsDraft['spec'];
  mayChange: boolean;
  busy: boolean;
  /** Null while nobody changes it. */
  typed: string | null;
  onType: (typed: string | null) => void;
  /** Answers whether it was saved. */
  onSave: (dailyBudget: number) => Promise<boolean>;
};

/** What the ads on Meta may cost in a day. */
export function BudgetRow({ plan: { dailyBudget, google }, mayChange, busy, typed, onType, onSave }: Props) {
  if (typed !== null && mayChange)
    return (
      <BudgetBox
        label="Daily budget"
        per="day"
        value={typed}
        onChange={onType}
        before={dailyBudget}
        busy={busy}
        onSave={async (budget) => (await onSave(budget)) && onType(null)}
        onClose={() => onType(null)}
      />
    );
  return (
    <View style={styles.row}>
      <View style={styles.box}>
        <Text style={styles.budget}>{money(dailyBudget)}/day</Text>
        <Hint text={google?.enabled ? `Meta · + ${money(google.dailyBudget)} Google` : 'Meta'} />
      </View>
      {mayChange && (
        <SoftButton
          icon="edit-2"
          text="Change"
          label="Change the daily budget"
          onPress={() => onType(String(dailyBudget))}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  box: { flex: 1 },
  budget: { ...type.priceLarge, color: colors.text },
});
