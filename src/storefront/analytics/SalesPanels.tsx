import { type ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { count, money } from '../../ads/kit/adLabels';
import { FitText } from '../../foundation/kit/FitText';
import { Panel } from '../../foundation/kit/Panel';
import { Text } from '../../foundation/kit/Text';
import { groupIndian } from '../../foundation/numbers';
import { colors, fonts, SECTION_Y } from '../../foundation/tokens';
import { counted } from '../reports/counted';
import type { SalesReport } from './analyticsClient';
import { BarList } from './BarList';

const WIDE = 720;

/** A step's percentage with what it is of, where the back office has one. */
const ofBefore = (rate: string, before: string): string[] => (rate ? [`${rate}% ${before}`] : []);

/** How the shop did: first what came in, then where it came from. */
export function SalesPanels({ report }: { report: SalesReport }) {
  const isWide = useWindowDimensions().width >= WIDE;
  const { revenue, sales, average, counter, web, funnel, channels, goods } = report;
  const { rates } = funnel;
  return (
    <View style={styles.all}>
      <Panel>
        <Text style={styles.title}>Total Revenue</Text>
        <FitText text={money(revenue)} size={40} style={styles.revenue} />
        <Text style={styles.line}>
          {sales ? `${count(sales)} bills & orders · ${money(average)} on average` : 'Nothing sold so far'}
        </Text>
      </Panel>

      <View style={isWide ? styles.columns : styles.all}>
        <View style={[styles.all, isWide && styles.column]}>
          <Panel title="Channel Split">
            <BarList
              bars={[
                {
                  label: 'Counter POS',
                  value: counter.revenue,
                  figure: money(counter.revenue),
                  notes: [
                    `${counted(counter.bills, 'bill')} · ${money(counter.average)} on average`,
                    `UPI ${money(counter.upi)} · Cash ${money(counter.cash)}`,
                  ],
                },
                {
                  label: 'Web Store',
                  value: web.revenue,
                  figure: money(web.revenue),
                  notes: [
                    `${counted(web.orders, 'order')} · ${money(web.average)} on average`,
                    `${count(web.delivered)} delivered · ${count(web.active)} active`,
                  ],
                },
              ]}
            />
          </Panel>
          <Panel title="Conversion Funnel" sub="How far people came on the web store">
            <BarList
              bars={[
                { label: 'Storefront Visitors', value: funnel.visits, figure: count(funnel.visits) },
                {
                  label: 'Product Views',
                  value: funnel.views,
                  figure: count(funnel.views),
                  notes: ofBefore(rates.views, 'of visitors'),
                },
                {
                  label: 'Added to Cart',
                  value: funnel.carts,
                  figure: count(funnel.carts),
                  notes: ofBefore(rates.carts, 'of views'),
                },
                {
                  label: 'Initiated Checkout',
                  value: funnel.checkouts,
                  figure: count(funnel.checkouts),
                  notes: ofBefore(rates.checkouts, 'of carts'),
                },
                {
                  label: '✓ Paid / Confirmed',
                  value: funnel.orders,
                  figure: count(funnel.orders),
                  notes: [
                    ...ofBefore(rates.orders, 'of checkouts'),
                    ...ofBefore(rates.overall, 'of all visitors'),
                  ],
                  isGoal: true,
                },
              ]}
            />
          </Panel>
          <Panel title="Traffic Channels" sub="Where the web store’s customers came from">
            {channels.length ? (
              <BarList
                bars={channels.map(({ name, visits, orders, revenue: brought, roas }) => ({
                  label: name,
                  value: brought,
                  figure: money(brought),
                  notes: [
                    `${counted(visits, 'visit')} · ${counted(orders, 'order')}`,
                    roas ? `₹${groupIndian(roas)} back for each ₹1 of ads` : 'No spend data',
                  ],
                }))}
              />
            ) : (
              <Nothing>No visits recorded in this period.</Nothing>
            )}
          </Panel>
        </View>

        <View style={[styles.all, isWide && styles.column]}>
          <Panel title="Top Selling Items" sub="At the counter and on the web store together">
            {goods.length ? (
              <BarList
                bars={goods.map(({ name, grade, atCounter, onWeb, total, revenue: brought }, place) => ({
                  label: `${place + 1}. ${name}`,
                  value: brought,
                  figure: money(brought),
                  notes: [
                    [
                      grade,
                      `${groupIndian(total)} sold`,
                      `POS ${groupIndian(atCounter)}, Web ${groupIndian(onWeb)}`,
                    ]
                      .filter(Boolean)
                      .join(' · '),
                  ],
                }))}
              />
            ) : (
              <Nothing>No product sales recorded in this period.</Nothing>
            )}
          </Panel>
        </View>
      </View>
    </View>
  );
}

const Nothing = ({ children }: { children: ReactNode }) => <Text style={styles.line}>{children}</Text>;

const styles = StyleSheet.create({
  all: { gap: SECTION_Y },
  columns: { flexDirection: 'row', alignItems: 'flex-start', gap: SECTION_Y },
  column: { flex: 1 },
  title: { fontFamily: fonts.bodySemi, fontSize: 14, color: colors.textSecondary },
  revenue: { fontFamily: fonts.displayBold, color: colors.text },
  line: { fontFamily: fonts.bodyMedium, fontSize: 14, lineHeight: 20, color: colors.textSecondary },
});
