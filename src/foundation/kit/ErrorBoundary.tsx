import { Component, type ReactNode } from 'react';
import { CopiesRead, onNotDrawn } from '../data/copiesRead';
import { setAside } from '../offline/cache';

type Props = {
  /** Stands in place of what failed; `again` opens that anew. */
  renderProblem: (again: () => void, error: unknown) => ReactNode;
  /** False while nobody sees it. What has failed is tried anew for whoever comes back. */
  active?: boolean;
  children: ReactNode;
};

type State = { failed: { error: unknown } | null; active: boolean };

/** A wall around a part of the app: an error in there takes that part and nothing else. React itself tells the console. */
export class ErrorBoundary extends Component<Props, State> {
  override state: State = { failed: null, active: true };
  private readonly copies = new Set<string>();

  static getDerivedStateFromError(error: unknown): Partial<State> {
    return { failed: { error } };
  }

  static getDerivedStateFromProps({ active = true }: Props, state: State): Partial<State> | null {
    if (active === state.active) return null;
    return { active, failed: active ? null : state.failed };
  }

  override componentDidCatch(): void {
    void setAside(this.copies);
    this.copies.clear();
    onNotDrawn.tell();
  }

  private readonly again = (): void => this.setState({ failed: null });

  override render(): ReactNode {
    const { failed } = this.state;
    if (failed) return this.props.renderProblem(this.again, failed.error);
    return <CopiesRead value={this.copies}>{this.props.children}</CopiesRead>;
  }
}
