import { TabPills } from './TabPills';

/** The periods that the money pages offer. */
export const RANGES = [
  ['today', 'Today'],
  ['week', '7 Days'],
  ['month', 'This Month'],
  ['all', 'All'],
] as const;

export type RangeKey = (typeof RANGES)[number][0];

const TABS = RANGES.map(([key, text]) => ({ key, text }));

type Props = { value: RangeKey; onChange: (range: RangeKey) => void };

export const RangePills = (props: Props) => <TabPills tabs={TABS} {...props} />;
