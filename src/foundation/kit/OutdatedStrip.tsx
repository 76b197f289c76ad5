import { NoticeStrip } from './NoticeStrip';
import { SoftButton } from './SoftButton';

type Props = { error: string; onRetry: () => void };

/** Above data that stands although its last load failed: nothing else would tell that it may be old. */
export const OutdatedStrip = ({ error, onRetry }: Props) => (
  <NoticeStrip text={`This may be out of date: ${error}`}>
    <SoftButton icon="refresh-cw" text="Retry" onPress={onRetry} />
  </NoticeStrip>
);
