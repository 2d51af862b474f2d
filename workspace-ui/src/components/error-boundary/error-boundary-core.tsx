import { Component, type ErrorInfo, type ReactNode } from 'react';

/** A fallback node, or a function that receives a retry callback. */
export type ErrorFallback = ReactNode | ((retry: () => void) => ReactNode);

export interface ErrorBoundaryCoreProps {
  children: ReactNode;
  fallback: ErrorFallback;
  /** A failed region is tried again when one of these changes. */
  resetKeys?: readonly unknown[];
  onError?(error: unknown, info: ErrorInfo): void;
  onReset?(): void;
}

export const logError = (error: unknown, info: ErrorInfo): void => console.error(error, info.componentStack);

export class ErrorBoundaryCore extends Component<ErrorBoundaryCoreProps, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(error: unknown, info: ErrorInfo) {
    (this.props.onError ?? logError)(error, info);
  }

  /** Don't reset in the same update that caused the failure. */
  override componentDidUpdate(previous: ErrorBoundaryCoreProps, { failed }: { failed: boolean }) {
    if (failed && this.state.failed && isChanged(previous.resetKeys, this.props.resetKeys)) this.retry();
  }

  readonly retry = () => {
    this.props.onReset?.();
    this.setState({ failed: false });
  };

  override render() {
    const { children, fallback } = this.props;
    if (!this.state.failed) return children;
    return typeof fallback === 'function' ? fallback(this.retry) : fallback;
  }
}

const isChanged = (before: readonly unknown[] = [], after: readonly unknown[] = []): boolean =>
  before.length !== after.length || before.some((key, i) => !Object.is(key, after[i]));
