import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Hint } from '../../foundation/kit/Hint';
import { Panel } from '../../foundation/kit/Panel';
import { NumberPresets } from '../../foundation/kit/NumberPresets';
import { Switch } from '../../foundation/kit/Switch';
import { Text } from '../../foundation/kit/Text';
import { TitleAndSubtitle } from '../../foundation/kit/TitleAndSubtitle';
import { colors, radius, type } from '../../foundation/look/tokens';
import { useNamedLock } from '../../foundation/turns/useNamedLock';
import { readWholeNumber, valueOr } from '../../foundation/texts/typedInput';
import type { AdsPilotState } from '../adsRecords';
import { rupeesOrDash } from '../kit/adLabels';
import { BudgetBox } from '../kit/BudgetBox';
import { getPilotState, savePilot } from '../pilotClient';
import type { ControlProps } from './ControlsTab';

const QUICK = [5000, 10_000, 20_000];
const SAVE_LOCK = 'ad controls budget';
const AUTO_LOCK = 'ad controls auto';

/** Sets the monthly budget, and whether the AI runs ads by itself. */
export function BudgetPanel({ pilot, adChanges }: ControlProps) {
  const { monthly, on } = pilot.config;
  /** The budget as typed; null if it was not edited. */
  const [typed, setTyped] = useState<string | null>(null);
  const isSaving = useNamedLock(SAVE_LOCK).running;
  const isSwitching = useNamedLock(AUTO_LOCK).running;
  const shown = typed ?? (monthly ? String(monthly) : '');
  const wanted = valueOr(readWholeNumber(shown), 0);

  const save = (budget: number): Promise<void> =>
    adChanges.start({
      lockName: SAVE_LOCK,
      change: () => savePilot({ monthly: budget }),
      hasHappened: async () => (await getPilotState()).config.monthly === budget,
      done: `Budget ${rupeesOrDash(budget)}/mahina set.`,
      fallbackMessage: 'Could not do that.',
      // Keeps what was typed during the save.
      after: () => setTyped((now) => (now === typed ? null : now)),
    });

  function switchAuto(next: boolean): void {
    if (next && !monthly) {
      adChanges.setProblem('Pehle monthly budget set kijiye.');
      return;
    }
    void adChanges.start({
      lockName: AUTO_LOCK,
      change: () => savePilot({ on: next }),
      hasHappened: async () => (await getPilotState()).config.on === next,
      done: next ? 'Auto Mode chalu.' : 'Auto Mode band.',
      fallbackMessage: 'Could not do that.',
    });
  }

  return (
    <Panel
      title="Monthly Budget"
      sub="AI isse zyada kabhi kharch nahi karega — Meta + Google + aapki khud ki ads, sab milaakar."
    >
      <BudgetBox
        label="Monthly budget"
        per="month"
        value={shown}
        onChange={setTyped}
        before={monthly}
        saveLabel="Save monthly budget"
        busy={isSaving}
        disabled={!typed || wanted === monthly}
        onSave={save}
      />
      <View style={styles.quick}>
        <NumberPresets
          values={QUICK}
          current={wanted}
          textOf={rupeesOrDash}
          onPick={(value) => setTyped(String(value))}
        />
      </View>
      {!!pilot.budgetError && <Text style={styles.problem}>{pilot.budgetError}</Text>}
      {pilot.budget && monthly > 0 && <BudgetUse budget={pilot.budget} monthly={monthly} />}
      <View style={styles.auto}>
        <TitleAndSubtitle
          title="Auto Mode"
          sub="AI roz khud aapki best reels se ads chalaye — bina pooche, budget ke andar."
        />
        <Switch
          label="Auto Mode"
          on={on}
          color={colors.success}
          disabled={isSwitching}
          onChange={switchAuto}
        />
      </View>
    </Panel>
  );
}

type BudgetUseProps = { budget: NonNullable<AdsPilotState['budget']>; monthly: number };

/** Shows how much of the monthly budget has been spent. */
function BudgetUse({ budget, monthly }: BudgetUseProps) {
  const percent = Math.min(100, (budget.spent / monthly) * 100);
  const color = percent >= 95 ? colors.danger : percent >= 75 ? colors.warning : colors.success;
  return (
    <View style={styles.use}>
      <View style={styles.figures}>
        <Text style={styles.strong}>{rupeesOrDash(budget.spent)} kharch</Text>
        <Hint text={`${rupeesOrDash(budget.remaining)} baaki · ${budget.daysLeft} din`} />
      </View>
      <View style={styles.track}>
        <View style={[styles.bar, { width: `${percent}%`, backgroundColor: color }]} />
      </View>
      <Hint
        text={`Aaj ka hisaab: ${rupeesOrDash(budget.daily)}/din (Meta ${rupeesOrDash(budget.metaDaily)} · Google ${rupeesOrDash(budget.googleDaily)})`}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  quick: { marginTop: 10 },
  problem: { marginTop: 12, ...type.labelStrong, color: colors.danger },
  use: { gap: 6, marginTop: 16 },
  figures: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    justifyContent: 'space-between',
  },
  track: { height: 10, borderRadius: 5, backgroundColor: colors.border, overflow: 'hidden' },
  bar: { height: '100%', borderRadius: radius.xs },
  auto: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    marginTop: 16,
    paddingTop: 14,
    borderTopWidth: 1,
    borderTopColor: colors.borderLight,
  },
  strong: { ...type.name, color: colors.text },
});
