/*
 * Keeps a scrolling element at its end as content grows, until the reader moves away. Size changes
 * enter through `layOut`, reader input and scroll events through the listeners set up in `attach`,
 * and both update one flag that says whether to follow. During a smooth scroll that flag is
 * frozen, since the positions passed on the way say nothing about the reader's intent.
 */
import { clamp } from '@ui-base/numbers/clamp';
import { respectMotionPreference } from '@ui-base/theme/reduced-motion';
import { nearlyEqual, scrollMetrics } from './engine/scroll-geometry';
import { listenForScrollInput, wheelDirection } from './engine/scroll-input';
import type { ScrollPosition } from './scroll-types';

export interface SimpleScrollSettings {
  atEndThreshold: number;
  followOutput: 'auto' | 'smooth' | false;
  onScrollLocationChange?(position: ScrollPosition): void;
}

/** Keeps a plain scroller at its end while the reader stays there. */
export class SimpleScroller {
  element: HTMLElement | null = null;
  #stick = true;
  /**
   * Set only while a smooth scroll is under way; undefined lets scroll events decide whether to
   * follow.
   */
  #smoothTarget: number | undefined;
  #lastSize: string | undefined;
  #reported: ScrollPosition | undefined;

  constructor(public settings: SimpleScrollSettings) {}

  readonly attach = (element: HTMLElement): (() => void) => {
    this.element = element;
    const listeners = new AbortController();
    const { signal } = listeners;
    const onScroll = () => {
      // Without a target the difference is NaN and the test fails. With one, being within a pixel
      // counts as arrival, because browsers may round offsets.
      if (Math.abs((this.#smoothTarget ?? Number.NaN) - element.scrollTop) <= 1)
        this.#smoothTarget = undefined;
      this.#followReader();
    };
    element.addEventListener('scroll', onScroll, { passive: true, signal });
    element.addEventListener('scrollend', () => this.#endSmoothScroll(), { signal });
    listenForScrollInput(element, signal, (event) => {
      if (event instanceof WheelEvent && !wheelDirection(event)) return;
      // An instant scroll to the present offset stops the running animation, so it does not pull
      // against the reader.
      if (this.#smoothTarget !== undefined) element.scrollTo({ top: element.scrollTop, behavior: 'instant' });
      this.#endSmoothScroll();
    });
    const observer = new ResizeObserver(() => this.layOut());
    // The element's own box reveals viewport changes, and its children reveal content growth,
    // which leaves the element's box as it is.
    for (const observed of [element, ...element.children]) observer.observe(observed);
    return () => {
      listeners.abort();
      observer.disconnect();
      this.element = null;
    };
  };

  scrollTo(top: number, wanted: ScrollBehavior = 'auto'): void {
    if (!this.element || !Number.isFinite(top)) return;
    const { maxOffset } = scrollMetrics(this.element);
    const target = clamp(top, 0, maxOffset);
    const behavior = respectMotionPreference(wanted);
    // Judged by the destination, since a smooth scroll has not moved yet. With a maximum of 1000
    // and a threshold of 50, a target of 960 keeps following and 900 stops it.
    this.#stick = maxOffset - target <= Math.max(this.settings.atEndThreshold, 0);
    this.#smoothTarget = behavior === 'smooth' ? target : undefined;
    this.element.scrollTo({ top: target, behavior });
    this.#report();
  }

  scrollToEnd(behavior?: ScrollBehavior): void {
    this.scrollTo(scrollMetrics(this.element).maxOffset, behavior);
  }

  layOut(): void {
    const { height, maxOffset } = scrollMetrics(this.element);
    // At zero height the last size stays unset or unchanged, so the opening jump waits for a real
    // layout.
    if (!height) return;
    const size = `${height} ${maxOffset}`;
    const { followOutput } = this.settings;
    // The first measured layout jumps to the end. Later, going from "600 1400" to "600 1500"
    // scrolls to 1500, but only while following.
    if (this.#lastSize === undefined) this.scrollToEnd('instant');
    else if (size !== this.#lastSize && this.#stick && followOutput) this.scrollToEnd(followOutput);
    this.#lastSize = size;
    this.#followReader();
  }

  #endSmoothScroll(): void {
    this.#smoothTarget = undefined;
    this.#followReader();
  }

  #followReader(): void {
    const { isAtEnd } = this.#report();
    if (this.#smoothTarget === undefined) this.#stick = isAtEnd;
  }

  #report(): ScrollPosition {
    const { offset, distanceFromEnd } = scrollMetrics(this.element);
    const position = {
      scrollOffset: offset,
      distanceFromEnd,
      isAtEnd: distanceFromEnd <= Math.max(this.settings.atEndThreshold, 0),
    };
    if (!nearlyEqual(position, this.#reported, [])) this.settings.onScrollLocationChange?.(position);
    this.#reported = position;
    return position;
  }
}
