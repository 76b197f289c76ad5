import { NoticeStrip } from './NoticeStrip';
import { SoftButton } from './SoftButton';

type Props = { error: string; onRetry: () => void };

/** Shown above old data whose last refresh failed, because nothing else would tell that it may be old. */
export const OutdatedStrip = ({ error, onRetry }: Props) => (
  <NoticeStrip text={`This may be out of date: ${error}`}>
    <SoftButton icon="refresh-cw" text="Retry" onPress={onRetry} />
  </NoticeStrip>
);
