import { type ReactNode, useState } from 'react';
import { type AlertButton, StyleSheet, View } from 'react-native';
import { tell } from '../foundation/alerts/alertStore';
import { tellNotBooked } from '../foundation/alerts/tellNotBooked';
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
import { former } from '../foundation/look/formStyles';
import { colors, SECTION_Y } from '../foundation/look/tokens';
import { rupees } from '../foundation/texts/amounts';
import { haptics } from '../platform/haptics';
import type { Wanted } from './accountsClient';

/** Money that was booked, as its row and its card show it. */
type Booking = {
  id: number;
  title: string;
  sub: string;
  meta: string;
  amount: number;
  /** Those without a text are left out of the card, an empty one stays. */
  card: { title: string; lines: (string | false)[] };
  /** Names it when somebody wants it gone. */
  voucher: string;
};

type Props<Data> = {
  active: boolean;
  onBack: () => void;
  title: string;
  subtitle: string;
  /** Opens the sheet. */
  action: string;
  searchFor: string;
  read: (wanted: Wanted) => Promise<Data>;
  /** What to say of a failure without words. */
  otherwise: string;
  /** The first is what the page is about, and has its `tone`. */
  figures: { label: string; of: (data: Data) => string }[];
  bookingsOf: (data: Data) => Booking[];
  remove: (id: number) => Promise<unknown>;
  tone: string;
  empty: { icon: FeatherName; text: string };
  /** Books more of it. */
  renderSheet: (
    isOpen: boolean,
    /** After `onFailed` nobody knows whether it is booked. */
    then: Record<'onClose' | 'onSaved' | 'onFailed', () => void>,
    data: Data | undefined,
  ) => ReactNode;
};

const PAUSE_MS = 350;

/** A page that lists money of some days, or what somebody looks for in them, and books more of it. */
export function MoneyPage<Data>(page: Props<Data>) {
  const { active, read, otherwise } = page;
  const [wanted, setWanted] = useState<Wanted>({ range: 'month', search: '' });
  const [search, setSearch] = useState('');
  const asked = useDebounced(search, search ? PAUSE_MS : 0);
  if (wanted.search !== asked) setWanted({ ...wanted, search: asked });
  const list = usePageData<Data, Wanted>({ active, what: wanted, read, otherwise });
  // Another span's money must not be read as the chosen one's.
  const data = list.isFormer && list.error ? undefined : list.data;
  const isFormer = list.isFormer && !!data;
  const [isOpen, setOpen] = useState(false);
  const close = (): void => setOpen(false);

  const askToDelete = ({ id, amount, voucher }: Booking): void =>
    confirmDelete(`${voucher} (${rupees(amount)})`, () => {
      page
        .remove(id)
        .then(haptics.success, (error: unknown) => tellNotBooked(error, 'Not Deleted'))
        .finally(list.refresh);
    });
  function show(booking: Booking): void {
    const { title, lines } = booking.card;
    const buttons: AlertButton[] = [
      { text: 'Delete', style: 'destructive', onPress: () => askToDelete(booking) },
      { text: 'Close', style: 'cancel' },
    ];
    tell(title, lines.filter((line) => line !== false).join('\n'), buttons);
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
          onPress={() => show(booking)}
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
            <RangePills value={wanted.range} onChange={(range) => setWanted({ ...wanted, range })} />
            <SearchInput value={search} onChange={setSearch} placeholder={page.searchFor} />
            <View style={isFormer && former}>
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
        isFormer={isFormer}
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
