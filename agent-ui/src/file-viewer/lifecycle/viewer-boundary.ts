import { Component, type ReactNode } from 'react';

interface ViewerBoundaryProps {
  children: ReactNode;
  onError(failure: unknown): void;
}

/** Passes on a failure that a viewer throws while it renders. */
export class ViewerBoundary extends Component<ViewerBoundaryProps, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(failure: unknown): void {
    this.props.onError(failure);
  }

  override render(): ReactNode {
    return this.state.failed ? null : this.props.children;
  }
}
