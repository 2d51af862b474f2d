/*
 * Hands an error from its children to `onError`, then throws it again so that React takes it to
 * the next boundary. After a failure it renders null instead of the failed children.
 */
import { Component, type ErrorInfo, type ReactNode } from 'react';

interface ErrorTrapProps {
  onError(error: unknown, info: ErrorInfo): void;
  children: ReactNode;
}

/** Sees a failure on its way to the next boundary. */
export class ErrorTrap extends Component<ErrorTrapProps, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(error: unknown, info: ErrorInfo) {
    this.props.onError(error, info);
    throw error;
  }

  override render() {
    return this.state.failed ? null : this.props.children;
  }
}
