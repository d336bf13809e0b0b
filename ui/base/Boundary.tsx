import { Component, type ErrorInfo, type ReactNode } from 'react';
import { createLogger } from '../../core/logger';

const logger = createLogger('ui');

interface Props {
  /** Says in the log what has failed. */
  name: string;
  /** Drawn in place of what failed; `retry` draws that anew. An error that it throws goes on to the next boundary. */
  fallback(retry: () => void, error: unknown): ReactNode;
  /** A failure belongs to what was shown then: with another value the children are drawn again. */
  subject?: unknown;
  children: ReactNode;
}
interface State {
  hasFailed: boolean;
  error?: unknown;
  subject?: unknown;
}

/** What fails within it while it is drawn leaves the rest of the app as it is. */
export class Boundary extends Component<Props, State> {
  override state: State = { hasFailed: false, subject: this.props.subject };
  static getDerivedStateFromError = (error: unknown): Partial<State> => ({ hasFailed: true, error });
  static getDerivedStateFromProps = ({ subject }: Props, state: State): State | null =>
    Object.is(subject, state.subject) ? null : { hasFailed: false, subject };

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo): void {
    logger.error(`${this.props.name} could not be drawn`, { error, componentStack });
  }
  private readonly retry = () => this.setState({ hasFailed: false });

  override render(): ReactNode {
    const { hasFailed, error } = this.state;
    return hasFailed ? this.props.fallback(this.retry, error) : this.props.children;
  }
}
