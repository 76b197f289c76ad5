import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { SLATE_800 } from '../foundation/look/formStyles';
import { CountBadge } from '../foundation/kit/CountBadge';
import { type FeatherName, Icon } from '../foundation/kit/Icon';
import { IconButton } from '../foundation/kit/IconButton';
import { KeyboardShell } from '../foundation/kit/KeyboardShell';
import { MoneyHeader } from '../foundation/kit/MoneyHeader';
import { TightText } from '../foundation/kit/TightText';
import { colors, radius, SCREEN_X, type } from '../foundation/look/tokens';
import { usePageData } from '../foundation/data/usePageData';
import { haptics } from '../platform/haptics';
import type { AdsPilotState } from './adsRecords';
import { fetchApprovalCount } from './approvals/approvalsClient';
import { ApprovalsView } from './approvals/ApprovalsView';
import { CampaignsTab } from './campaigns/CampaignsTab';
import { ControlsTab } from './controls/ControlsTab';
import { rupeesOrDash } from './kit/adLabels';
import { getPilotState } from './pilotClient';
import { onAdsChanged, useReloadAfterAdsChange } from './adsChanges';
import { ResultsTab } from './results/ResultsTab';
import { StudioTab } from './studio/StudioTab';

type Props = {
  /** Whether the page is visible. */
  active: boolean;
  onBack: () => void;
  /** The tab to open, or "approvals" for the proposals that wait for the owner. */
  initialTab: string;
};

const TABS = [
  { key: 'studio', text: 'AI Studio', icon: 'zap' },
  { key: 'campaigns', text: 'Campaigns', icon: 'list' },
  { key: 'results', text: 'Results', icon: 'bar-chart-2' },
  { key: 'controls', text: 'Controls', icon: 'sliders' },
] as const satisfies { key: string; text: string; icon: FeatherName }[];
type Tab = (typeof TABS)[number]['key'];

function budgetLine({ config, budget, budgetError }: AdsPilotState): string {
  if (!budget) return budgetError || 'Loading…';
  const spent = config.monthly
    ? `${rupeesOrDash(budget.spent)} / ${rupeesOrDash(config.monthly)} is mahine`
    : 'Monthly budget set nahi';
  return `${spent} · Auto ${config.on ? 'on' : 'off'}`;
}

/** The ads page of the owner: what the shop's ads cost and bring, and the controls for them. */
export function AdsHome({ active, onBack, initialTab }: Props) {
  const [tab, setTab] = useState<Tab>(() => TABS.find(({ key }) => key === initialTab)?.key ?? 'studio');
  const [opened, setOpened] = useState<Tab[]>([tab]);
  const [isApproving, setApproving] = useState(initialTab === 'approvals');
  const pilot = usePageData({ active, read: getPilotState, fallbackError: 'Could not load.' });
  const waiting = usePageData({ active, read: fetchApprovalCount, fallbackError: '' });

  useReloadAfterAdsChange(tab === 'controls' || tab === 'results', pilot.reload);

  function choose(next: Tab): void {
    haptics.selection();
    setTab(next);
    setOpened((before) => (before.includes(next) ? before : [...before, next]));
  }

  if (isApproving) {
    return (
      <ApprovalsView
        active={active}
        onBack={() => {
          setApproving(false);
          void waiting.reload();
          void pilot.reload();
        }}
      />
    );
  }

  const { data = null, reload, reloadUntilAnswered } = pilot;
  const views = {
    studio: (
      <StudioTab
        active={active && tab === 'studio'}
        pilot={data}
        onPilotChanged={() => {
          onAdsChanged.emit();
          return reloadUntilAnswered();
        }}
      />
    ),
    campaigns: <CampaignsTab active={active} isSeen={tab === 'campaigns'} />,
    results: <ResultsTab active={active} pilot={data} onRefreshPilot={reload} />,
    controls: <ControlsTab page={pilot} />,
  };
  const count = waiting.data ?? 0;
  return (
    <KeyboardShell style={styles.page}>
      <MoneyHeader
        title="Ads"
        subtitle={pilot.error || (data ? budgetLine(data) : 'Loading…')}
        onBack={onBack}
      >
        <View>
          <IconButton
            icon="bell"
            label={count ? `Approvals, ${count} waiting` : 'Approvals'}
            size={40}
            onPress={() => setApproving(true)}
          />
          {count > 0 && <CountBadge count={count > 9 ? '9+' : count} />}
        </View>
      </MoneyHeader>
      <View style={styles.tabs} accessibilityRole="tablist">
        {TABS.map(({ key, text, icon }) => {
          const ink = key === tab ? colors.white : colors.textSecondary;
          return (
            <Pressable
              key={key}
              accessibilityRole="tab"
              accessibilityLabel={text}
              aria-selected={key === tab}
              onPress={() => choose(key)}
              style={[styles.tab, key === tab && styles.tabOn]}
            >
              <Icon name={icon} size={16} color={ink} />
              <TightText numberOfLines={1} style={[styles.tabText, { color: ink }]}>
                {text}
              </TightText>
            </Pressable>
          );
        })}
      </View>
      {opened.map((key) => (
        <View key={key} aria-hidden={key !== tab} style={key === tab ? styles.view : styles.hidden}>
          {views[key]}
        </View>
      ))}
    </KeyboardShell>
  );
}

const styles = StyleSheet.create({
  page: { backgroundColor: colors.bg },
  tabs: {
    flexDirection: 'row',
    gap: 6,
    paddingHorizontal: SCREEN_X,
    paddingVertical: 8,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
    backgroundColor: colors.surface,
  },
  tab: {
    flex: 1,
    minHeight: 48,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 2,
    borderRadius: radius.sm,
    backgroundColor: colors.surfaceMuted,
  },
  tabOn: { backgroundColor: SLATE_800 },
  tabText: type.tag,
  view: { flex: 1 },
  hidden: { display: 'none' },
});
