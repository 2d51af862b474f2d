import { type UIEvent, useLayoutEffect, useRef } from 'react';

const NEAR_END_PX = 24;

/** Keeps a list scrolled to its end as `content` changes, unless the user has scrolled up. */
export function useStickToBottom(content: unknown) {
  const ref = useRef<HTMLDivElement>(null);
  const sticks = useRef(true);
  const follow = () => {
    if (sticks.current && ref.current) ref.current.scrollTop = ref.current.scrollHeight;
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: new content is the reason to scroll
  useLayoutEffect(follow, [content]);
  // The list also changes size when the input grows, and when its hidden panel is shown again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: `follow` reads only refs
  useLayoutEffect(() => {
    const observer = new ResizeObserver(follow);
    if (ref.current) observer.observe(ref.current);
    return () => observer.disconnect();
  }, []);

  return {
    ref,
    onScroll({ currentTarget: { scrollHeight, scrollTop, clientHeight } }: UIEvent) {
      sticks.current = scrollHeight - scrollTop - clientHeight <= NEAR_END_PX;
    },
    stick() {
      sticks.current = true;
    },
  };
}
