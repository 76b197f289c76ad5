import type { ReactNode } from 'react';
import { ErrorBoundary } from './ErrorBoundary';
import { NoticeStrip } from './NoticeStrip';
import { SoftButton } from './SoftButton';

type Props = {
  /** As people know it, at the beginning of a sentence. */
  name: string;
  children: ReactNode;
};

/** Around what stands beside the pages: should it fail, a strip says so and the pages go on. */
export const HostBoundary = ({ name, children }: Props) => (
  <ErrorBoundary
    renderProblem={(again) => (
      <NoticeStrip text={`${name} cannot be shown.`}>
        <SoftButton text="Open Again" label={`Open Again: ${name}`} onPress={again} />
      </NoticeStrip>
    )}
  >
    {children}
  </ErrorBoundary>
);
