import { type ReactNode, startTransition, useEffect, useMemo, useRef, useState } from 'react';
import { LANES_SELECTOR } from './lane-stage';

interface NearScreenProps {
  /** It is on the first screen. */
  drawnAtOnce: boolean;
  children: () => ReactNode;
}

// A usual turn. The browser keeps what is on screen in its place when another height turns out.
const EXPECTED_HEIGHT_PX = 300;

/** Draws what is on the screen or less than one screen away; the room of the rest is kept. */
export function NearScreen({ drawnAtOnce, children }: NearScreenProps) {
  const ref = useRef<HTMLDivElement>(null);
  /** Null while the content is drawn. */
  const [keptHeight, setKeptHeight] = useState(drawnAtOnce ? null : EXPECTED_HEIGHT_PX);

  useEffect(() => {
    const element = ref.current!;
    const observer = new IntersectionObserver(
      (entries) => {
        const { isIntersecting, boundingClientRect } = entries.at(-1)!;
        const isPageHidden = boundingClientRect.width === 0;
        // Who is reading by keyboard would lose the place.
        if (isPageHidden || element.contains(document.activeElement)) return;
        startTransition(() => setKeptHeight(isIntersecting ? null : boundingClientRect.height));
      },
      { root: element.closest(LANES_SELECTOR), rootMargin: '100% 0px' },
    );
    observer.observe(element);
    return () => observer.disconnect();
  }, []);

  // The same element each time: hundreds of these are looked at whenever the session is read again.
  const room = useMemo(
    () => keptHeight !== null && <div ref={ref} style={{ height: keptHeight }} />,
    [keptHeight],
  );
  return room || <div ref={ref}>{children()}</div>;
}
