import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Field } from '../../foundation/kit/Field';
import { FormSheet } from '../../foundation/kit/FormSheet';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';
import { readWhole, valueOr } from '../../foundation/texts/typed';
import type { AdProposal, ApprovalEdits } from './approvalsClient';

type Props = { proposal: AdProposal; onClose: () => void; onPublish: (edits: ApprovalEdits) => void };

/** Changes a proposal's budget and texts before it goes live. An emptied text stays as it was. */
export function EditSheet({ proposal: { copy, dailyBudget, perDay }, onClose, onPublish }: Props) {
  const [budget, setBudget] = useState(String(Math.round(dailyBudget || perDay)));
  const [headline, setHeadline] = useState(copy?.headline ?? '');
  const [text, setText] = useState(copy?.primaryText ?? '');

  const edits = (): ApprovalEdits => ({
    daily_budget: valueOr(readWhole(budget), 0) || undefined,
    copy: copy
      ? {
          ...copy,
          headline: headline.trim() || copy.headline,
          primaryText: text.trim() || copy.primaryText,
          angle: 'Owner edited',
        }
      : undefined,
  });

  return (
    <FormSheet
      visible
      title="Edit & Approve"
      submitLabel="Save & Publish"
      onClose={onClose}
      onSubmit={() => onPublish(edits())}
    >
      <Field
        label="Daily Budget (₹)"
        value={budget}
        onChange={setBudget}
        keyboardType="number-pad"
        reads={readWhole}
      />
      {copy && <Field label="Headline" value={headline} onChange={setHeadline} />}
      {copy && <Field label="Ad Text" value={text} onChange={setText} multiline />}
      <Text style={styles.note}>
        Prices are checked again on the server — a price that is not this product&apos;s real price is
        refused.
      </Text>
    </FormSheet>
  );
}

const styles = StyleSheet.create({
  note: { ...type.label, color: colors.textMuted },
});
