import { EmptyState } from '../../foundation/kit/EmptyState';
import type { AdsPilotState } from '../adsRecords';

type Props = {
  /** Null until it was read. */
  pilot: AdsPilotState | null;
  /** Something was done that may have changed it. */
  onPilotChanged: () => Promise<void>;
};

/** Where the owner talks with the ads AI. */
export function StudioTab({ pilot }: Props) {
  return (
    <EmptyState icon="zap" title="AI Studio" text={pilot ? 'This part is still to come.' : 'Loading…'} />
  );
}
