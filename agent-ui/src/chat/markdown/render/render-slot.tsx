import type { Element } from 'hast';
import { Component, type ComponentType, createElement, type ReactElement, type ReactNode } from 'react';
import type { MarkdownRenderOptions } from '../markdown-props';
import type { MarkdownSlots, SlotName, SlotProps } from '../slot-types';

/** Everything that the walk over the HTML tree needs. */
export interface TreeContext extends MarkdownRenderOptions {
  slots: MarkdownSlots;
  /** Given the same React element again, React skips a finished block without rendering it. */
  rendered: WeakMap<Element, ReactElement>;
}

export function renderSlot<Name extends SlotName>(
  context: TreeContext,
  name: Name,
  props: SlotProps[Name],
): ReactNode {
  const { SlotsWrapper, SlotsErrorFallback } = context.slots;
  const Slot = context.slots[name] as ComponentType<object> | undefined;
  if (!Slot) return null;
  const slot = createElement(Slot, props);
  const wrapped = SlotsWrapper ? (
    <SlotsWrapper type={name} props={props}>
      {slot}
    </SlotsWrapper>
  ) : (
    slot
  );
  if (context.catchSlotsError === false) return wrapped;
  return (
    <SlotErrorBoundary name={name} slotProps={props} Fallback={SlotsErrorFallback}>
      {wrapped}
    </SlotErrorBoundary>
  );
}

interface BoundaryProps {
  name: SlotName;
  slotProps: object;
  Fallback: MarkdownSlots['SlotsErrorFallback'];
  children: ReactNode;
}

interface BoundaryState {
  failure?: { error: unknown };
}

class SlotErrorBoundary extends Component<BoundaryProps, BoundaryState> {
  override state: BoundaryState = {};

  static getDerivedStateFromError(error: unknown): BoundaryState {
    return { failure: { error } };
  }

  override render() {
    const { name, slotProps, Fallback, children } = this.props;
    const { failure } = this.state;
    if (!failure) return children;
    const reset = () => this.setState({ failure: undefined });
    return Fallback && <Fallback type={name} props={slotProps} error={failure.error} onReset={reset} />;
  }
}
