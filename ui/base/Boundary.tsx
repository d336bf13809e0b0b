import { Component, type ErrorInfo, type ReactNode } from 'react';
import { createLogger } from '../../core/logger';

const logger = createLogger('ui');

interface Props {
  /** Says in the log what has failed. */
  name: string;
  /**
   * What is drawn instead of the failed part. `retry` draws that again. If this throws, the next boundary handles the error.
   */
  fallback(retry: () => void, error: unknown): ReactNode;
  /** When this value changes, the children are drawn again, since the error belonged to the old one. */
  subject?: unknown;
  children: ReactNode;
}
interface State {
  hasFailed: boolean;
  error?: unknown;
  subject?: unknown;
}

/** If something within it fails while it is drawn, the rest of the app stays as it is. */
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
