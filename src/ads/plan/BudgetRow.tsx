import { StyleSheet, View } from 'react-native';
import { Hint } from '../../foundation/kit/Hint';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';
import { rupeesOrDash } from '../kit/adLabels';
import { BudgetBox } from '../kit/BudgetBox';
import type { AdsDraft } from './planRecords';

type Props = {
  plan: AdsDraft['spec'];
  mayChange: boolean;
  busy: boolean;
  /** The budget as typed; null if it is not being edited. */
  typed: string | null;
  onType: (typed: string | null) => void;
  /** Returns whether the new budget was saved. */
  onSave: (dailyBudget: number) => Promise<boolean>;
};

/** A plan's daily budget for Meta, with a button to change it. */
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
        <Text style={styles.budget}>{rupeesOrDash(dailyBudget)}/day</Text>
        <Hint text={google?.enabled ? `Meta · + ${rupeesOrDash(google.dailyBudget)} Google` : 'Meta'} />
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
