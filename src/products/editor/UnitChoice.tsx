import { useState } from 'react';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { LoadingState } from '../../foundation/kit/LoadState';
import { dotted } from '../../foundation/texts/text';
import type { MasterUnit } from '../productRecords';
import { ChoiceButton } from './ChoiceButton';
import { ChoiceSheet } from './ChoiceSheet';
import { useEditor } from './editorContext';

const choiceOf = ({ name, description, usage_count }: MasterUnit) => ({
  value: name,
  label: name,
  hint: dotted(description === name ? '' : description, usage_count > 0 ? `${usage_count} products` : ''),
});

/** What a product is priced and counted in. */
export function UnitChoice() {
  const { session, state, units } = useEditor();
  const { unit } = state.form;
  const [open, setOpen] = useState(false);
  const ofKind = (isWeight: number) =>
    units.units.filter(({ is_weight }) => is_weight === isWeight).map(choiceOf);
  return (
    <>
      <ChoiceButton
        label="Base Unit"
        text={unit}
        onPress={() => {
          units.reloadIfNone();
          setOpen(true);
        }}
      />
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
          session.change({ unit: name });
          setOpen(false);
        }}
        onClose={() => setOpen(false)}
      >
        {units.loading ? (
          <LoadingState text="Loading units…" />
        ) : (
          !units.units.length && (
            <EmptyState
              icon="wifi-off"
              text="Could not load the units list. Check the connection and reopen this sheet."
            />
          )
        )}
      </ChoiceSheet>
    </>
  );
}
