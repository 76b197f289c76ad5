import type { ReactElement } from 'react';
import { StyleSheet } from 'react-native';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { ROSE } from '../../foundation/kit/kitColors';
import { panelItems } from '../../foundation/kit/PageList';
import { Text } from '../../foundation/kit/Text';
import { rupees } from '../../foundation/texts/amounts';
import { fmtDate } from '../../foundation/texts/time';
import { colors, type } from '../../foundation/look/tokens';
import { RecordLine, RecordRow } from '../RecordRow';
import type { RecentEdit } from './onlinePaymentsClient';
import { lookupTable } from '../../foundation/texts/lookupTable';

const KINDS: Record<string, string | undefined> = lookupTable({
  out_of_stock: 'Out of Stock',
  items_edit: 'Items Edited',
  customer_edit: 'Customer Edit',
});

const SOURCES: Record<string, string | undefined> = lookupTable({
  owner_panel: 'Owner Panel',
  kvr_app: 'KVR App',
  website: 'Website',
  whatsapp: 'WhatsApp',
});

export const orderEditRows = (edits: RecentEdit[]): ReactElement[] =>
  edits.length
    ? panelItems(edits.map((edit) => <EditRow key={edit.id} edit={edit} />))
    : [<EmptyState key="none" icon="edit-3" text="No order edits in this period." />];

function EditRow({ edit }: { edit: RecentEdit }) {
  const { kind, source, old_total: before, new_total: after } = edit;
  const isOut = kind === 'out_of_stock';
  const hasTotals = before !== undefined && after !== undefined;
  return (
    <RecordRow
      title={`Order #${edit.order_id} · ${edit.customer_name}`}
      amount={hasTotals ? rupees(after) : undefined}
      side={hasTotals && <Text style={styles.before}>{rupees(before)}</Text>}
    >
      <RecordLine
        of={[KINDS[kind] ?? kind, !!edit.refund_id && 'Refund raised']}
        tone={isOut ? ROSE : colors.textSecondary}
      />
      <RecordLine of={[edit.note]} />
      <RecordLine
        of={[
          fmtDate(edit.created_at),
          SOURCES[source] ?? source,
          edit.actor,
          isOut && (edit.notified ? 'Customer told' : 'Customer not told'),
        ]}
      />
    </RecordRow>
  );
}

const styles = StyleSheet.create({
  before: { ...type.qty, color: colors.textMuted, textDecorationLine: 'line-through' },
});
