/*
 * Passes an error from its children to `caught` and throws it again for the next boundary,
 * rendering null in the meantime. `LazyLoadMonitor.caught` has the same shape and compares errors
 * by identity, so the error is passed unchanged.
 */
import { Component, type ErrorInfo, type ReactNode } from 'react';

interface LoadErrorTrapProps {
  caught(error: unknown, info: ErrorInfo): void;
  children: ReactNode;
}

/** Observes an error and rethrows it to the next boundary. */
export class LoadErrorTrap extends Component<LoadErrorTrapProps, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(error: unknown, info: ErrorInfo) {
    this.props.caught(error, info);
    throw error;
  }

  override render() {
    return this.state.failed ? null : this.props.children;
  }
}
