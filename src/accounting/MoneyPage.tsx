import { type ReactNode, useState } from 'react';
import { type AlertButton, StyleSheet, View } from 'react-native';
import { showInfoAlert } from '../foundation/alerts/alertStore';
import { showSaveErrorAlert } from '../foundation/alerts/showSaveErrorAlert';
import { useDebounced } from '../foundation/data/useDebounced';
import { usePageData } from '../foundation/data/usePageData';
import { confirmDelete } from '../foundation/kit/confirmDelete';
import { EmptyState } from '../foundation/kit/EmptyState';
import type { FeatherName } from '../foundation/kit/Icon';
import { KpiStrip } from '../foundation/kit/KpiStrip';
import { MoneyHeader } from '../foundation/kit/MoneyHeader';
import { PageList, panelItems } from '../foundation/kit/PageList';
import { RangePills } from '../foundation/kit/RangePills';
import { SearchInput } from '../foundation/kit/SearchInput';
import { TxRow } from '../foundation/kit/TxRow';
import { previousDataStyle } from '../foundation/look/formStyles';
import { colors, SECTION_Y } from '../foundation/look/tokens';
import type { Id } from '../foundation/records/ids';
import { rupees } from '../foundation/texts/amounts';
import { haptics } from '../platform/haptics';
import type { MoneyListFilter } from './accountsClient';

/** One payment or expense, as its list row and its detail dialog show it. */
type Booking = {
  id: Id;
  title: string;
  sub: string;
  meta: string;
  amount: number;
  /** `false` lines are left out of the dialog; an empty string is a blank line. */
  card: { title: string; lines: (string | false)[] };
  /** What the delete confirmation calls this entry. */
  voucher: string;
};

type Props<Data> = {
  active: boolean;
  onBack: () => void;
  title: string;
  subtitle: string;
  /** Label of the button that opens the sheet for a new entry. */
  action: string;
  searchFor: string;
  read: (filter: MoneyListFilter) => Promise<Data>;
  /** Shown if loading fails with an error that has no message of its own. */
  fallbackError: string;
  /** Totals above the list. The first one is drawn in `tone`. */
  figures: { label: string; of: (data: Data) => string }[];
  bookingsOf: (data: Data) => Booking[];
  remove: (id: Id) => Promise<unknown>;
  tone: string;
  empty: { icon: FeatherName; text: string };
  /** Renders the sheet that records a new entry. */
  renderSheet: (
    isOpen: boolean,
    /** `onFailed` reloads the list, because an entry whose save failed may have been booked all the same. */
    then: Record<'onClose' | 'onSaved' | 'onFailed', () => void>,
    data: Data | undefined,
  ) => ReactNode;
};

const DEBOUNCE_MS = 350;

/** Page with a searchable list of payments or expenses for a chosen period, and a sheet to add one. */
export function MoneyPage<Data>(page: Props<Data>) {
  const { active, read, fallbackError } = page;
  const [filter, setFilter] = useState<MoneyListFilter>({ range: 'month', search: '' });
  const [search, setSearch] = useState('');
  const debouncedSearch = useDebounced(search, search ? DEBOUNCE_MS : 0);
  if (filter.search !== debouncedSearch) setFilter({ ...filter, search: debouncedSearch });
  const list = usePageData<Data, MoneyListFilter>({ active, params: filter, read, fallbackError });
  // If loading fails, do not show the previous period's entries under the newly chosen period.
  const data = list.isPreviousData && list.error ? undefined : list.data;
  const showsPreviousData = list.isPreviousData && !!data;
  const [isOpen, setOpen] = useState(false);
  const close = (): void => setOpen(false);

  const askToDelete = ({ id, amount, voucher }: Booking): void =>
    confirmDelete(`${voucher} (${rupees(amount)})`, () => {
      page
        .remove(id)
        .then(haptics.success, (error: unknown) => showSaveErrorAlert(error, 'Not Deleted'))
        .finally(list.refresh);
    });
  function showDetails(booking: Booking): void {
    const { title, lines } = booking.card;
    const buttons: AlertButton[] = [
      { text: 'Delete', style: 'destructive', onPress: () => askToDelete(booking) },
      { text: 'Close', style: 'cancel' },
    ];
    showInfoAlert(title, lines.filter((line) => line !== false).join('\n'), buttons);
  }

  const rows =
    data &&
    page
      .bookingsOf(data)
      .map((booking) => (
        <TxRow
          key={booking.id}
          {...booking}
          tone={page.tone}
          onPress={() => showDetails(booking)}
          onLongPress={() => askToDelete(booking)}
        />
      ));
  return (
    <View style={styles.page}>
      <MoneyHeader
        title={page.title}
        subtitle={page.subtitle}
        onBack={page.onBack}
        action={{ label: page.action, onPress: () => setOpen(true) }}
      />
      <PageList
        problem={list.error}
        head={
          <View style={styles.head}>
            <RangePills value={filter.range} onChange={(range) => setFilter({ ...filter, range })} />
            <SearchInput value={search} onChange={setSearch} placeholder={page.searchFor} />
            <View style={showsPreviousData && previousDataStyle}>
              <KpiStrip
                items={page.figures.map(({ label, of }, nth) => ({
                  label,
                  value: data ? of(data) : '–',
                  tone: data && !nth ? page.tone : undefined,
                }))}
              />
            </View>
          </View>
        }
        items={rows?.length === 0 ? [<EmptyState key="none" {...page.empty} />] : rows && panelItems(rows)}
        isPreviousData={showsPreviousData}
        refreshing={list.refreshing}
        onRefresh={list.refresh}
        onRetry={list.retry}
      />
      {page.renderSheet(
        isOpen,
        {
          onClose: close,
          onSaved() {
            close();
            list.refresh();
          },
          onFailed: () => void list.reload(),
        },
        data,
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  head: { gap: SECTION_Y },
});
