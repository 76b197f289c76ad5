import { type ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { count, rupeesOrDash } from '../../ads/kit/adLabels';
import { FitText } from '../../foundation/kit/FitText';
import { Panel } from '../../foundation/kit/Panel';
import { Text } from '../../foundation/kit/Text';
import { formatIndianNumber } from '../../foundation/texts/numbers';
import { colors, SECTION_Y, type } from '../../foundation/look/tokens';
import type { SalesReport } from './analyticsClient';
import { BarList } from './BarList';

const WIDE = 720;

/** A conversion rate as a note, for example "12% from views"; none if the back office sent no rate. */
const rateNote = (rate: string, before: string): string[] => (rate ? [`${rate}% ${before}`] : []);

/** The panels of the sales report: totals first, then channels, web store funnel and best sellers. */
export function SalesPanels({ report }: { report: SalesReport }) {
  const isWide = useWindowDimensions().width >= WIDE;
  const { revenue, sales, average, counter, web, funnel, channels, goods } = report;
  const { rates } = funnel;
  const steps: [label: string, value: number, notes: string[], isGoal?: true][] = [
    ['Storefront Visitors', funnel.visits, ['Total traffic sessions']],
    ['Product Views', funnel.views, rateNote(rates.views, 'from visitors')],
    ['Added to Cart', funnel.carts, rateNote(rates.carts, 'from views')],
    ['Initiated Checkout', funnel.checkouts, rateNote(rates.checkouts, 'from cart')],
    ['✓ Paid / Confirmed', funnel.orders, rateNote(rates.orders, 'checkout completion'), true],
  ];
  return (
    <View style={styles.all}>
      <Panel>
        <Text style={styles.title}>Total Revenue</Text>
        <FitText text={rupeesOrDash(revenue)} size={40} style={styles.revenue} />
        <Text style={styles.line}>{count(sales)} bills & orders</Text>
      </Panel>
      <Panel>
        <Text style={styles.title}>Average Value</Text>
        <FitText text={rupeesOrDash(average)} size={25} style={styles.revenue} />
        <Text style={styles.line}>Per transaction AOV</Text>
      </Panel>

      <View style={isWide ? styles.columns : styles.all}>
        <View style={[styles.all, isWide && styles.column]}>
          <Panel title="Channel Split" aside={<Tag>POS vs Online</Tag>}>
            <BarList
              bars={[
                {
                  label: 'Counter POS',
                  value: counter.revenue,
                  figure: rupeesOrDash(counter.revenue),
                  notes: [
                    `${count(counter.bills)} bills (${rupeesOrDash(counter.average)} AOV)`,
                    `UPI: ${rupeesOrDash(counter.upi)} · Cash: ${rupeesOrDash(counter.cash)}`,
                  ],
                },
                {
                  label: 'Web Store',
                  value: web.revenue,
                  figure: rupeesOrDash(web.revenue),
                  notes: [
                    `${count(web.orders)} orders (${rupeesOrDash(web.average)} AOV)`,
                    `Delivered: ${count(web.delivered)} · Active: ${count(web.active)}`,
                  ],
                },
              ]}
            />
          </Panel>
          <Panel
            title="Conversion Funnel"
            aside={<Tag>{rates.overall || '0.0'}% Overall</Tag>}
            sub="Storefront traffic drop-offs from landing visits to confirmed purchases."
          >
            <BarList
              bars={steps.map(([label, value, notes, isGoal]) => ({
                label,
                value,
                figure: count(value),
                notes,
                isGoal,
              }))}
            />
          </Panel>
          <Panel title="Traffic Channels" aside={<Tag>Attribution</Tag>}>
            {channels.length ? (
              <BarList
                bars={channels.map(({ name, visits, orders, revenue: brought, roas }) => ({
                  label: name,
                  value: brought,
                  figure: rupeesOrDash(brought),
                  notes: [
                    `${count(visits)} visits · ${count(orders)} orders`,
                    roas ? `${roas}x ROAS` : 'No spend data',
                  ],
                }))}
              />
            ) : (
              <Nothing>No visits recorded in this period.</Nothing>
            )}
          </Panel>
        </View>

        <View style={[styles.all, isWide && styles.column]}>
          <Panel title="Top Selling Items" aside={<Tag>Omnichannel</Tag>}>
            {goods.length ? (
              <BarList
                bars={goods.map(({ name, grade, atCounter, onWeb, total, revenue: brought }, place) => ({
                  label: `#${place + 1} ${name}`,
                  value: brought,
                  figure: rupeesOrDash(brought),
                  notes: [
                    `${grade && `${grade} · `}POS: ${formatIndianNumber(atCounter)} | Web: ${formatIndianNumber(onWeb)}`,
                    `${formatIndianNumber(total)} sold`,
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

/** A short note beside a panel's title. */
const Tag = ({ children }: { children: ReactNode }) => <Text style={styles.tag}>{children}</Text>;

const Nothing = ({ children }: { children: ReactNode }) => <Text style={styles.line}>{children}</Text>;

const styles = StyleSheet.create({
  all: { gap: SECTION_Y },
  columns: { flexDirection: 'row', alignItems: 'flex-start', gap: SECTION_Y },
  column: { flex: 1 },
  title: { ...type.name, color: colors.textSecondary },
  revenue: { ...type.strongFigure, color: colors.text },
  tag: { ...type.tag, color: colors.textMuted },
  line: { ...type.text, color: colors.textSecondary },
});
