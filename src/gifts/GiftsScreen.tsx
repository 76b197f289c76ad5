import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { usePageToast } from '../foundation/alerts/usePageToast';
import { EmptyState } from '../foundation/kit/EmptyState';
import { ROSE } from '../foundation/kit/kitColors';
import { KpiRows } from '../foundation/kit/KpiRows';
import { MoneyHeader } from '../foundation/kit/MoneyHeader';
import { PageList } from '../foundation/kit/PageList';
import { Pill } from '../foundation/kit/Pill';
import { ScrollRow } from '../foundation/kit/ScrollRow';
import { SearchInput } from '../foundation/kit/SearchInput';
import { TabPills } from '../foundation/kit/TabPills';
import { Text } from '../foundation/kit/Text';
import { formatIndianNumber } from '../foundation/texts/numbers';
import { isBoss } from '../foundation/session/permissions';
import { useUser } from '../foundation/session/useUser';
import { colors, SCREEN_X, SECTION_Y, type } from '../foundation/look/tokens';
import { usePageData } from '../foundation/data/usePageData';
import { useDebounced } from '../foundation/data/useDebounced';
import { GiftCard } from './GiftCard';
import { fetchGifts, type GiftId, type GiftStatus } from './giftClient';
import { GiftDefaultsSheet } from './GiftDefaultsSheet';
import { GiftDetailSheet } from './GiftDetailSheet';
import { GiftFormSheet } from './GiftFormSheet';

type Props = { active: boolean; onBack: () => void };

const STATUSES: { key: GiftStatus; text: string }[] = [
  { key: 'active', text: 'Active' },
  { key: 'disabled', text: 'Switched Off' },
  { key: '', text: 'All' },
];

const SEARCH_MS = 300;

type Wanted = { search: string; status: GiftStatus };

const readGifts = ({ search, status }: Wanted, forceRefresh: boolean) =>
  fetchGifts(search, status, forceRefresh);

/** The pages that open when the stickers on gift boxes are scanned. */
export function GiftsScreen({ active, onBack }: Props) {
  const [wanted, setWanted] = useState<Wanted>({ search: '', status: 'active' });
  const asked = useDebounced(wanted, wanted.search ? SEARCH_MS : 0);
  const page = usePageData({
    active,
    params: asked,
    read: readGifts,
    fallbackError: 'Could not load gift pages',
  });
  const [openId, setOpenId] = useState<GiftId | null>(null);
  const [sheet, setSheet] = useState<'new' | 'defaults' | null>(null);
  const [toast, showToast] = usePageToast();
  const isManager = isBoss(useUser()?.role);
  const list = page.data?.data;

  function items() {
    if (!list) return undefined;
    const none = asked.search
      ? 'No gift page matches.'
      : 'No gift pages yet. Tap New Gift when a customer buys hampers.';
    return list.gifts.length
      ? list.gifts.map((gift) => <GiftCard key={gift.id} gift={gift} onOpen={setOpenId} />)
      : [<EmptyState key="none" icon="gift" text={none} />];
  }

  const figure = (name: keyof NonNullable<typeof list>['totals']): string =>
    list ? formatIndianNumber(list.totals[name]) : '–';
  return (
    <View style={styles.page}>
      <MoneyHeader
        title="Gift Wishes"
        subtitle="QR gift pages on hamper boxes"
        onBack={onBack}
        action={{ label: 'New Gift', onPress: () => setSheet('new') }}
      />
      <PageList
        {...page.listProps}
        head={
          <View style={styles.head}>
            <KpiRows
              items={[
                { label: 'Active', value: figure('active') },
                { label: 'Boxes', value: figure('boxes') },
                { label: 'Opens', value: figure('opens') },
                { label: 'People', value: figure('visitors') },
                { label: 'Thanks', value: figure('thanks'), tone: ROSE },
              ]}
            />
            <SearchInput
              value={wanted.search}
              onChange={(search) => setWanted({ ...wanted, search })}
              placeholder="Search name, company, mobile, code"
              busy={page.isPreviousData && !page.error}
            />
            <ScrollRow style={styles.edgeToEdge} contentContainerStyle={styles.filters}>
              <TabPills
                tabs={STATUSES}
                value={wanted.status}
                onChange={(status) => setWanted({ ...wanted, status })}
              />
              {isManager && (
                <Pill
                  icon="image"
                  text="Default Photos"
                  color={colors.primary}
                  on={false}
                  onPress={() => setSheet('defaults')}
                />
              )}
            </ScrollRow>
            {page.data?.fromCache && (
              <Text style={styles.offline}>Offline — showing the last saved list.</Text>
            )}
          </View>
        }
        items={items()}
        isPreviousData={page.isPreviousData}
      />
      {openId !== null && (
        <GiftDetailSheet
          key={openId}
          id={openId}
          isManager={isManager}
          showToast={showToast}
          // If another gift page was opened before a deletion has finished, that other page stays open.
          onClose={() => setOpenId((now) => (now === openId ? null : now))}
          onChanged={page.reload}
        />
      )}
      {sheet === 'new' && (
        <GiftFormSheet
          onClose={() => setSheet(null)}
          onSaved={({ id }, isStillOpen) => {
            void page.reload();
            if (!isStillOpen) return;
            setSheet(null);
            setOpenId(id);
          }}
        />
      )}
      {sheet === 'defaults' && (
        <GiftDefaultsSheet
          onClose={() => setSheet(null)}
          onSaved={() => {
            setSheet(null);
            showToast('success', 'Defaults saved');
          }}
        />
      )}
      {toast}
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  head: { gap: SECTION_Y },
  edgeToEdge: { marginHorizontal: -SCREEN_X },
  filters: { flexGrow: 1, justifyContent: 'space-between', gap: 8, paddingHorizontal: SCREEN_X },
  offline: { ...type.tag, color: colors.warning },
});
