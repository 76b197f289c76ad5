import type { ReactNode } from 'react';
import { ErrorBoundary } from './ErrorBoundary';
import { NoticeStrip } from './NoticeStrip';
import { SoftButton } from './SoftButton';

type Props = {
  /** The feature's name as users know it. It begins a sentence. */
  name: string;
  children: ReactNode;
};

/**
 * An error boundary for features that run beside the pages. If one fails, a strip says so and the pages go on
 * working.
 */
export const FeatureErrorBoundary = ({ name, children }: Props) => (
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
