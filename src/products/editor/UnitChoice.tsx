import { useState } from 'react';
import { usePageData } from '../../foundation/data/usePageData';
import { showQuestionAlert } from '../../foundation/alerts/alertStore';
import { LoadingOrFailedState } from '../../foundation/kit/LoadState';
import { rupees } from '../../foundation/texts/amounts';
import { roundTo } from '../../foundation/texts/numbers';
import { convertToUnit, stockUnit } from '../../foundation/texts/quantity';
import { joinWithDots } from '../../foundation/texts/text';
import type { MasterUnit } from '../productRecords';
import { fetchUnits } from '../productsClient';
import { ChoiceButton } from './ChoiceButton';
import { ChoiceSheet } from './ChoiceSheet';
import { useProductEditor } from './editorContext';
import { enteredRate } from './productForm';

const choiceOf = ({ name, description, usage_count }: MasterUnit) => ({
  value: name,
  label: name,
  hint: joinWithDots(
    description === name ? '' : description,
    usage_count > 0 ? `${usage_count} products` : '',
  ),
});

/** Chooses the unit in which a product is priced and counted. */
export function UnitChoice() {
  const { session, state } = useProductEditor();
  const { id, unit, grades, packs } = state.form;
  const [open, setOpen] = useState(false);
  const page = usePageData({ active: open, read: fetchUnits, fallbackError: '' });
  const ofKind = (isWeight: number) =>
    (page.data ?? []).filter(({ is_weight }) => is_weight === isWeight).map(choiceOf);
  return (
    <>
      <ChoiceButton label="Base Unit" text={unit} onPress={() => setOpen(true)} />
      <ChoiceSheet
        visible={open}
        title="Select Base Unit"
        subtitle="Unit used for pricing and stock inventory"
        groups={[
          { title: 'Sold by Weight or Volume', choices: ofKind(1) },
          { title: 'Counted Whole', choices: ofKind(0) },
        ]}
        value={unit}
        onPick={(name) => {
          setOpen(false);
          const change = (): void => session.change({ unit: name });
          const [was, is] = [stockUnit(unit), stockUnit(name)];
          if (convertToUnit({ amount: 1, unit: was }, is) === 1) return change();
          // Drop the packs that were suggested from the last new product, because they do not suit the new unit.
          const { before } = state;
          if (!id)
            return session.change({
              unit: name,
              packs: packs.filter((pack) => !before.packs.includes(pack)),
            });
          const rate = rupees(Math.max(0, ...grades.map(enteredRate)));
          const stock = roundTo(
            grades.reduce((sum, one) => sum + one.stock, 0),
            3,
          );
          showQuestionAlert(
            `Sell by ${name}?`,
            `Rates and stock keep their numbers: ${rate} is then for 1 ${is}, and ${stock} ${was} in stock become ${stock} ${is}.`,
            [
              { text: `Keep ${unit}`, style: 'cancel' },
              { text: `Sell by ${name}`, style: 'destructive', onPress: change },
            ],
          );
        }}
        onClose={() => setOpen(false)}
      >
        {!page.data && (
          <LoadingOrFailedState
            title="Could not load the units list"
            problem={page.error}
            loading="Loading units…"
            onRetry={page.retry}
          />
        )}
      </ChoiceSheet>
    </>
  );
}
