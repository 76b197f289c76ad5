import { Component, type ReactNode } from 'react';
import { onRenderCrash, UsedCacheFilesContext } from '../data/usedCacheFiles';
import { removeCacheFiles } from '../offline/cache';

type Props = {
  /** Rendered in place of the children after an error. `again` renders the children once more. */
  renderProblem: (again: () => void, error: unknown) => ReactNode;
  /**
   * False while the content is out of sight. After an error the content is tried again when it comes back
   * into sight.
   */
  active?: boolean;
  children: ReactNode;
};

type State = { failed: { error: unknown } | null; active: boolean };

/** Keeps a render error from affecting anything outside its children. React itself logs the error. */
export class ErrorBoundary extends Component<Props, State> {
  override state: State = { failed: null, active: true };
  private readonly usedCacheFiles = new Set<string>();

  static getDerivedStateFromError(error: unknown): Partial<State> {
    return { failed: { error } };
  }

  static getDerivedStateFromProps({ active = true }: Props, state: State): Partial<State> | null {
    if (active === state.active) return null;
    return { active, failed: active ? null : state.failed };
  }

  override componentDidCatch(): void {
    void removeCacheFiles(this.usedCacheFiles);
    this.usedCacheFiles.clear();
    onRenderCrash.emit();
  }

  private readonly again = (): void => this.setState({ failed: null });

  override render(): ReactNode {
    const { failed } = this.state;
    if (failed) return this.props.renderProblem(this.again, failed.error);
    return <UsedCacheFilesContext value={this.usedCacheFiles}>{this.props.children}</UsedCacheFilesContext>;
  }
}
