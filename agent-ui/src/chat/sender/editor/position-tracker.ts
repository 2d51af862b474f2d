/*
 * Measures which part of the document is visible and keeps it in plugin state under
 * `POSITION_TRACKER_KEY`. Scrolling, focus, resizing, visibility changes and edits that change the
 * document's size all call `request`, which gathers them into one animation frame. The measured
 * range then returns to the state as transaction metadata.
 */
import { Extension } from '@tiptap/core';
import { Plugin, PluginKey, type PluginView } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';

/** The document positions at the top and bottom edges of the editor's scroll container. */
interface VisibleRange {
  top: number;
  bottom: number;
}

export const POSITION_TRACKER_KEY = new PluginKey<VisibleRange | null>('position-tracker');

const MIN_INTERVAL_MS = 150;

export const PositionTracker = Extension.create({
  name: 'positionTracker',
  addProseMirrorPlugins: () => [
    new Plugin<VisibleRange | null>({
      key: POSITION_TRACKER_KEY,
      state: {
        init: () => null,
        // Transactions without a new range keep the old one. Its positions aren't mapped through
        // edits, so they hold as of the last measurement.
        apply: (transaction, range) => transaction.getMeta(POSITION_TRACKER_KEY) ?? range,
      },
      view: trackVisibleRange,
    }),
  ],
});

function trackVisibleRange(view: EditorView): PluginView {
  let frame: number | undefined;
  // Lets the first request pass the interval check.
  let measuredAt = Number.NEGATIVE_INFINITY;
  const request = () => {
    frame ??= requestAnimationFrame((now) => {
      frame = undefined;
      // Asks for another frame instead of dropping the request, so the final scroll position is
      // still measured. After a measurement at 1000 ms, a frame at 1050 waits on until 1150.
      if (now - measuredAt < MIN_INTERVAL_MS) return request();
      measuredAt = now;
      publishVisibleRange(view);
    });
  };

  const listeners = new AbortController();
  const { signal } = listeners;
  // The editor's element is moved into its scroll container later, so the listener can't be put there.
  const onScroll = ({ target }: Event) => target === view.dom.parentElement && request();
  // Scroll events of an element don't bubble, but the document sees them in the capture phase.
  document.addEventListener('scroll', onScroll, { capture: true, passive: true, signal });
  view.dom.addEventListener('focus', request, { signal });
  const observers = [new ResizeObserver(request), new IntersectionObserver(request)];
  for (const observer of observers) observer.observe(view.dom);

  return {
    update(_, before) {
      if (before.doc.content.size !== view.state.doc.content.size) request();
    },
    destroy() {
      if (frame !== undefined) cancelAnimationFrame(frame);
      listeners.abort();
      for (const observer of observers) observer.disconnect();
    },
  };
}

function publishVisibleRange(view: EditorView): void {
  const box = view.dom.parentElement?.getBoundingClientRect();
  // A box without height has nothing to measure, and no transaction is dispatched during a
  // composition.
  if (!box?.height || view.composing) return;
  // One pixel inwards, so that the points fall inside the box and not on its edge.
  const top = view.posAtCoords({ left: box.left + 1, top: box.top + 1 })?.pos;
  const bottom = view.posAtCoords({ left: box.right - 1, top: box.bottom - 1 })?.pos;
  const known = POSITION_TRACKER_KEY.getState(view.state);
  // Skips the dispatch when nothing moved, which spares a needless state update.
  if (top === undefined || bottom === undefined || (top === known?.top && bottom === known.bottom)) return;
  view.dispatch(view.state.tr.setMeta(POSITION_TRACKER_KEY, { top, bottom }));
}
