import { useRef, useState } from 'react';
import { Pressable, ScrollView, type ScrollViewInstance, StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { centeredColumn, panel } from '../../foundation/look/formStyles';
import { FigureRow } from '../../foundation/kit/FigureRow';
import { Icon } from '../../foundation/kit/Icon';
import { PageSheet } from '../../foundation/kit/PageSheet';
import { Switch } from '../../foundation/kit/Switch';
import { Text } from '../../foundation/kit/Text';
import { describeError } from '../../foundation/requests/failures';
import { colors, radius, SCREEN_X, SECTION_Y, type } from '../../foundation/look/tokens';
import { rupeesOrDash } from '../kit/adLabels';
import type { DraftChange } from '../pilotClient';
import { StepTrace } from '../studio/StepTrace';
import { BudgetRow } from './BudgetRow';
import { PlanFoot } from './PlanFoot';
import { PlannedAdTile } from './PlannedAdTile';
import type { AdsDraft } from './planRecords';
import { hasOnlyPosts, isPlanEditable, PLAN_STATES, planDailyCost, searchHeadline } from './planRules';
import type { Plans } from './plans';
import { PlanSection } from './PlanSection';
import { PreviewSheet } from './PreviewSheet';
import { HEADLINE_COLOR } from '../kit/adColors';

type Props = {
  plan: AdsDraft;
  plans: Plans;
  /** The monthly budget; undefined until it has loaded. */
  monthly: number | undefined;
  onClose: () => void;
};

/** Shows a campaign that the AI has planned, to check, change and publish it. */
export function PlanSheet({ plan, plans, monthly, onClose }: Props) {
  const { id, status, spec } = plan;
  const { ads, google, notes, places } = spec;
  const publishing = useStore(plans.store, (state) => state.publishing[id]);
  const [busy, setBusy] = useState<string[]>([]);
  const [problem, setProblem] = useState('');
  /** The daily budget as typed; null if it is not being edited. */
  const [typed, setTyped] = useState<string | null>(null);
  /** Index of the ad in the preview; null if that is closed. */
  const [previewed, setPreviewed] = useState<number | null>(null);
  const body = useRef<ScrollViewInstance>(null);
  /** Whether to keep scrolling to the end, where the steps of publishing appear. */
  const [follows, setFollows] = useState(publishing?.isGoingOn ?? false);

  const showEnd = (): void => {
    if (follows) body.current?.scrollToEnd({ animated: true });
  };

  const state = PLAN_STATES[status];
  const mayChange = isPlanEditable(plan);
  const hasSearch = !!google?.enabled;
  const perDay = rupeesOrDash(planDailyCost(spec));
  const plusGoogle = hasSearch ? ' + Google' : '';

  /** Runs a change, and returns whether it worked. */
  async function act(name: string, work: () => Promise<void>): Promise<boolean> {
    setBusy((names) => [...names, name]);
    setProblem('');
    setFollows(false);
    const failure = await work().then(
      () => '',
      (error: unknown) => describeError(error, 'Could not do that.'),
    );
    setBusy((names) => names.filter((one) => one !== name));
    if (failure) setProblem(failure);
    return !failure;
  }
  const change = (name: string, to: DraftChange): Promise<boolean> => act(name, () => plans.edit(id, to));

  async function publish(): Promise<void> {
    setProblem('');
    setFollows(true);
    setBusy((names) => [...names, 'publish']);
    await plans.publish(id);
    setBusy((names) => names.filter((one) => one !== 'publish'));
  }

  return (
    <PageSheet
      title="AI Campaign Plan"
      onBack={onClose}
      aside={<Text style={[styles.state, { color: state.color }]}>{state.text}</Text>}
      foot={
        <PlanFoot
          plan={plan}
          monthly={monthly}
          // Errors are no longer shown once the plan is live, even if a colleague has published it.
          problems={
            status === 'published' ? [] : [status === 'failed' && plan.error, problem, publishing?.problem]
          }
          busy={busy}
          isUnsaved={typed !== null && Number(typed) !== spec.dailyBudget}
          onPreview={() => setPreviewed(0)}
          onDiscard={() => void act('discard', () => plans.discard(id)).then((isDone) => isDone && onClose())}
          onPublish={() => void publish()}
        />
      }
    >
      <ScrollView
        ref={body}
        contentContainerStyle={styles.content}
        keyboardShouldPersistTaps="handled"
        // The foot can grow too, which leaves less room for this part.
        onLayout={showEnd}
        onContentSizeChange={showEnd}
      >
        <View style={styles.panel}>
          <Text style={styles.name}>{spec.name}</Text>
          <FigureRow
            items={[
              { label: 'Per Day', value: perDay },
              { label: 'Ads', value: `${ads.length}${plusGoogle}` },
              { label: 'Goal', value: spec.isForAwareness ? 'Awareness' : 'Sales' },
            ]}
          />
        </View>
        <PlanSection
          nth={1}
          icon="target"
          title="Campaign"
          sub={
            spec.isForAwareness
              ? 'Zyada local logon tak pahunchna'
              : 'Website pe orders · Shop Now → product page'
          }
        >
          <BudgetRow
            plan={spec}
            mayChange={mayChange}
            busy={busy.includes('budget')}
            typed={typed}
            onType={setTyped}
            onSave={(dailyBudget) => change('budget', { dailyBudget })}
          />
        </PlanSection>
        <PlanSection
          nth={2}
          icon="users"
          title="Ad Set — Kise Dikhegi"
          sub={`Age ${spec.ageMin}–${spec.ageMax} · ${hasOnlyPosts(spec) ? 'Instagram feed, story, reels' : 'Instagram + Facebook'}`}
        >
          <View style={styles.places}>
            {places.map((name, nth) => (
              <View key={nth} style={styles.place}>
                <Icon name="map-pin" size={12} color={colors.textSecondary} />
                <Text style={styles.placeText}>{name}</Text>
              </View>
            ))}
          </View>
        </PlanSection>
        <PlanSection
          nth={3}
          icon="grid"
          title={`Ads (${ads.length})`}
          sub="Tap karke dekhiye — Instagram, Facebook, Google pe kaisi dikhegi"
        >
          <View style={styles.ads}>
            {ads.map((ad, nth) => (
              <PlannedAdTile
                key={ad.key}
                ad={ad}
                removing={busy.includes(`remove ${ad.key}`)}
                onRemove={
                  mayChange && ads.length > 1
                    ? () => void change(`remove ${ad.key}`, { removeAd: ad.key })
                    : undefined
                }
                onPreview={() => setPreviewed(nth)}
              />
            ))}
          </View>
        </PlanSection>
        {google && (mayChange || google.enabled) && (
          <PlanSection
            nth={4}
            icon="search"
            title="Google Search"
            sub={`Paas ke log search karein tab · ${rupeesOrDash(google.dailyBudget)}/day`}
            aside={
              mayChange && (
                <Switch
                  label="Google Search"
                  on={google.enabled}
                  color={colors.success}
                  disabled={busy.includes('google')}
                  onChange={(googleEnabled) => void change('google', { googleEnabled })}
                />
              )
            }
          >
            <Pressable
              accessibilityRole="button"
              accessibilityLabel="Preview the search ad"
              onPress={() => setPreviewed(0)}
              style={styles.search}
            >
              <Text style={styles.sponsored}>Sponsored</Text>
              <Text numberOfLines={2} style={styles.headline}>
                {searchHeadline(google)}
              </Text>
              <Text numberOfLines={2} style={styles.sub}>
                {google.descriptions[0]}
              </Text>
            </Pressable>
          </PlanSection>
        )}
        {notes.length > 0 && (
          <View style={styles.notes}>
            {notes.map((note, nth) => (
              <Text key={nth} style={styles.note}>
                • {note}
              </Text>
            ))}
          </View>
        )}
        {publishing && (publishing.isGoingOn || publishing.steps.length > 0) && (
          <StepTrace
            {...publishing}
            doing="Publish ho raha hai…"
            done="Publish khatam"
            doneIcon="check-circle"
          />
        )}
      </ScrollView>
      {previewed !== null && (
        <PreviewSheet ads={ads} google={google} start={previewed} onClose={() => setPreviewed(null)} />
      )}
    </PageSheet>
  );
}

const styles = StyleSheet.create({
  state: type.tag,
  content: {
    gap: SECTION_Y,
    ...centeredColumn(840),
    paddingHorizontal: SCREEN_X,
    paddingVertical: SECTION_Y,
  },
  name: { ...type.title, color: colors.text },
  panel: { ...panel, gap: 12, padding: 14 },
  sub: { ...type.label, color: colors.textMuted },
  places: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  place: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    maxWidth: '100%',
    paddingHorizontal: 10,
    paddingVertical: 6,
    borderRadius: radius.lg,
    backgroundColor: colors.surfaceMuted,
  },
  placeText: { flexShrink: 1, ...type.tag, color: colors.text },
  ads: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  search: {
    gap: 2,
    padding: 12,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: radius.field,
  },
  sponsored: { ...type.tag, color: colors.text },
  headline: { ...type.name, color: HEADLINE_COLOR },
  notes: {
    gap: 4,
    padding: 12,
    borderWidth: 1,
    borderColor: colors.warningLine,
    borderRadius: radius.sm,
    backgroundColor: colors.warningPale,
  },
  note: { ...type.textSmall, color: colors.warningInk },
});
