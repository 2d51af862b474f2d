import {
  cloneElement,
  type HTMLAttributes,
  type ReactElement,
  type Ref,
  type RefObject,
  useMemo,
} from 'react';

/** Any element that accepts a ref and DOM event handlers. */
export type TriggerElement = ReactElement<HTMLAttributes<HTMLElement> & { ref?: Ref<HTMLElement> }>;

type Handler = (event: unknown) => void;

/**
 * Clones the trigger with the props that a surface needs. Its own ref and handlers are preserved and run
 * first.
 */
export function useTrigger(
  trigger: TriggerElement,
  ref: RefObject<HTMLElement | null>,
  added: HTMLAttributes<HTMLElement>,
): TriggerElement {
  const own = trigger.props;
  const merged = useMemo(() => mergeRefs(own.ref, ref), [own.ref, ref]);
  const props = Object.entries(added).map(([name, value]) => {
    const handler: unknown = own[name as keyof typeof own];
    const isChained = typeof value === 'function' && typeof handler === 'function';
    return [name, isChained ? chain(handler as Handler, value) : value];
  });
  return cloneElement(trigger, { ...Object.fromEntries(props), ref: merged });
}

const chain = (first: Handler, second: Handler) => (event: unknown) => {
  first(event);
  second(event);
};

/** Merges our ref with the child's own. */
function mergeRefs<T>(own: Ref<T> | undefined, ref: RefObject<T | null>) {
  return (element: T) => {
    ref.current = element;
    const release = typeof own === 'function' ? own(element) : undefined;
    if (own && typeof own === 'object') own.current = element;
    return () => {
      ref.current = null;
      if (release) release();
      else if (typeof own === 'function') own(null);
      else if (own) own.current = null;
    };
  };
}
