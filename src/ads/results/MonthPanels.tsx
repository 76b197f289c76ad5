/*
 * Turns the state of the ads pilot into two panels: the money spent against the sales, and a
 * funnel with one bar for each step. Everything is derived again on each render from the `pilot`
 * prop, through `monthSales` and `funnelSteps`, and nothing is stored here. The panels are drawn
 * before `pilot` has arrived too, so each value needs a form for "not loaded".
 */
import { StyleSheet, View } from 'react-native';
import { FigureRow } from '../../foundation/kit/FigureRow';
import { Panel } from '../../foundation/kit/Panel';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import type { AdsPilotState } from '../adsRecords';
import { PLATFORM_COLORS } from '../kit/adColors';
import { count, rupeesOrDash } from '../kit/adLabels';
import { FadeIn } from '../kit/FadeIn';
import { monthSales } from '../monthSales';
import { funnelSteps } from './funnel';

/** Costs and sales of the current month. Figures that have not loaded are shown as dashes. */
export function MonthPanels({ pilot }: { pilot: AdsPilotState | null }) {
  // Undefined while `pilot` or its budget is missing. The cost per order tests for exactly that,
  // so a spend of 0 still counts as a known figure.
  const spent = pilot?.budget?.spent;
  // `null` means not loaded and 0 means no orders, and the two must stay apart: the note about
  // missing orders appears at 0 but not at `null`. Both give no cost per order, which avoids a
  // division by zero. With 6000 spent and 4 orders it is 1500.
  const { orders, sales } = pilot ? monthSales(pilot) : { orders: null, sales: null };
  // Empty until `pilot` has loaded, which leaves the funnel panel with its title and no bars.
  const steps = pilot ? funnelSteps(pilot) : [];
  return (
    <>
      <FadeIn>
        <Panel title="Kharcha vs Bikri" sub="Is mahine · Meta + Google sab milaakar">
          <FigureRow
            big
            items={[
              { label: 'Kharcha', value: rupeesOrDash(spent) },
              { label: 'Orders', value: count(orders) },
              { label: 'Bikri', value: rupeesOrDash(sales), tone: 'good' },
              {
                label: '1 Order =',
                value: rupeesOrDash(orders && spent !== undefined ? spent / orders : null),
              },
            ]}
          />
        </Panel>
      </FadeIn>
      <FadeIn delay={80}>
        <Panel title="Funnel" sub="Kitne logon ne ad dekhi, aur kitne kharidne tak pahunche">
          <View style={styles.steps}>
            {steps.map(({ label, value, length, share }, nth) => (
              <View key={label} style={styles.step}>
                <Text style={styles.label}>{label}</Text>
                <Text style={styles.value}>
                  {count(value)}
                  {!!share && <Text style={styles.share}> {share}</Text>}
                </Text>
                <View style={styles.track}>
                  <View
                    style={[
                      styles.bar,
                      { width: `${length}%`, opacity: 1 - nth * 0.12 },
                      nth === steps.length - 1 && { backgroundColor: colors.success },
                    ]}
                  />
                </View>
              </View>
            ))}
          </View>
          {orders === 0 && (
            <Text style={styles.note}>
              Website order pixel se ginte hain. Abhi tak is mahine kisi ad se order nahi aaya.
            </Text>
          )}
        </Panel>
      </FadeIn>
    </>
  );
}

/**
 * `track` is as wide as the whole step, so it wraps to a second line below the label and the
 * value. Its `overflow` clips the bar to the rounded ends. `bar` has the colour of all steps but
 * the last, which is overridden in the row.
 */
const styles = StyleSheet.create({
  steps: { gap: 10 },
  step: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', rowGap: 4 },
  label: { ...type.textSmall, color: colors.textSecondary },
  value: { ...type.button, color: colors.text },
  share: { ...type.label, color: colors.textMuted },
  track: { width: '100%', height: 10, borderRadius: 5, backgroundColor: colors.border, overflow: 'hidden' },
  bar: { height: '100%', borderRadius: radius.xs, backgroundColor: PLATFORM_COLORS.meta },
  note: { marginTop: 12, ...type.label, color: colors.textMuted },
});
