import type { KeyIndex } from '../list-keys';
import { decidesPosition } from '../list-state';
import type { MessageListHandle, MessageListProps, MessageListState } from '../message-list-props';
import type { CancelReason, ScrollCause, ScrollResult, ViewportSnapshot } from '../scroll-types';
import { ListReporter, type ReporterProps } from './list-reporter';
import { type ListSettings, ListViewport, type ListVirtualizer } from './list-viewport';
import { ScrollEngine } from './scroll-engine';
import { listenForScrollInput, wheelDirection } from './scroll-input';

/** One render of the list, as the controller sees it. */
export interface ListRender
  extends ListSettings,
    ReporterProps,
    Pick<MessageListProps<unknown>, 'initialTarget' | 'onInitialTargetSettled'> {
  followOutput: 'auto' | 'smooth' | false;
  headerHeight: number;
  footerHeight: number;
  slotsMeasured: boolean;
}

/** Positions one list through its life: when it opens, grows, changes its layout, hides and comes back. */
export class ListController {
  readonly viewport: ListViewport;
  readonly handle: MessageListHandle;
  readonly #engine: ScrollEngine;
  readonly #reporter: ListReporter;
  readonly #restored: MessageListState | undefined;
  #render: ListRender;
  #isPositioned = false;
  #undeliveredResult: ScrollResult | undefined;
  #pendingCause: ScrollCause | undefined;
  #isMounted = false;

  constructor(virtualizer: ListVirtualizer, render: ListRender, restored: MessageListState | undefined) {
    this.#render = render;
    this.#restored = restored;
    const viewport = new ListViewport(virtualizer, render);
    const reporter = new ListReporter(viewport, () => this.#render);
    const engine: ScrollEngine = new ScrollEngine(viewport, () =>
      reporter.report(engine.arbiter.activity, true),
    );
    virtualizer.shouldAdjustScrollPositionOnItemSizeChange = engine.shouldShiftForResize;
    this.viewport = viewport;
    this.#reporter = reporter;
    this.#engine = engine;
    this.handle = {
      ...engine.commands,
      cancelScroll: () => engine.arbiter.cancel('manual'),
      measure: () => this.#keepPlace(reporter.place, true),
      getScrollElement: () => viewport.scroller,
      getItemElement: (key) => viewport.rows.get(key) ?? null,
      getScrollLocation: () => viewport.location(engine.arbiter.activity),
      captureViewportSnapshot: () => viewport.snapshot(),
      captureState: () => reporter.captureState(),
    };
  }

  /** Starts to watch the scroller. Returns a function that stops, and saves the reader's place. */
  mount(scroller: HTMLElement): (reason: CancelReason) => void {
    const { arbiter } = this.#engine;
    const listeners = new AbortController();
    const { signal } = listeners;
    this.viewport.scroller = scroller;
    this.#isMounted = true;

    // Dragging the scroll bar sends no events between the press and the release.
    let isPressed = false;
    listenForScrollInput(scroller, signal, (event) => {
      if (event instanceof PointerEvent) isPressed = event.button === 0;
      arbiter.beginUserInput(wheelDirection(event), () => isPressed);
      this.#engine.syncUserGeometry();
    });
    for (const type of ['pointerup', 'pointercancel', 'blur']) {
      window.addEventListener(
        type,
        (event) => {
          if (event instanceof PointerEvent || event.target === window) isPressed = false;
        },
        { capture: true, signal },
      );
    }
    scroller.addEventListener('scroll', this.onChange, { passive: true, signal });
    const observer = new ResizeObserver(() => {
      this.#positionInitially();
      this.#engine.keepEndInView();
      this.onChange();
    });
    observer.observe(scroller);

    return (reason) => {
      listeners.abort();
      observer.disconnect();
      this.#reporter.save();
      arbiter.dispose(reason);
      this.#isMounted = false;
      this.#isPositioned = false;
    };
  }

  /** Runs after every render, before it is painted. */
  commit(render: ListRender, place: ViewportSnapshot | undefined): void {
    const previous = this.#render;
    this.#render = render;
    this.viewport.settings = render;
    if (!render.keys.keys.length) this.#isPositioned = false;
    if (render.active !== previous.active) {
      if (render.active) this.#activate(place);
      else this.#deactivate();
    } else if (hasLayoutChanged(previous, render)) {
      this.#keepPlace(place, !Object.is(previous.layoutKey, render.layoutKey));
    }
    if (render.keys !== previous.keys) this.#followItems(previous.keys);
    this.#positionInitially();
  }

  /** Where the reader was last seen. Read it while rendering: a commit has already moved the rows. */
  get place(): ViewportSnapshot | undefined {
    return this.#reporter.place;
  }

  /** Handles a scroll, or any change that the virtualiser reports. */
  readonly onChange = (): void => {
    if (!this.#isMounted) return;
    const { arbiter } = this.#engine;
    const cause = this.#engine.applySizeCorrection() ?? this.#pendingCause;
    this.#pendingCause = undefined;
    const isAutomatic = cause !== undefined && arbiter.beginAutomaticActivity(cause);
    arbiter.syncActivity(this.viewport.metrics.offset);
    this.#engine.syncUserGeometry();
    if (this.#isPositioned) this.#reporter.notePlace();
    this.#reporter.report(arbiter.activity);
    this.#reporter.scheduleSave();
    if (isAutomatic) arbiter.finishAutomaticActivity();
  };

  #positionInitially(): void {
    const { active, keys, slotsMeasured } = this.#render;
    if (this.#isPositioned || !active || !keys.keys.length || !slotsMeasured || !this.viewport.metrics.height)
      return;
    this.#isPositioned = true;
    void this.#scrollToInitialTarget().then((result) => {
      const reason = result.status === 'cancelled' ? result.reason : undefined;
      if (reason === 'unmount' || reason === 'list-change') return;
      if (reason === 'inactive') this.#isPositioned = false;
      else if (this.#render.active) this.#render.onInitialTargetSettled?.(result);
      else this.#undeliveredResult = result;
    });
  }

  #scrollToInitialTarget(): Promise<ScrollResult> {
    const { commands } = this.#engine;
    const { keys, initialTarget: target = { kind: 'end' } } = this.#render;
    const restored = decidesPosition(this.#restored, keys) ? this.#restored : undefined;
    this.#engine.setSticky(restored ? restored.atEnd : target.kind === 'end');
    if (restored?.atEnd) return commands.scrollToEnd({ behavior: 'auto', cause: 'restore' });
    if (restored?.anchor) return this.#scrollToAnchor(restored.anchor, 'restore');
    const cause = 'initial-target';
    if (target.kind === 'index') return commands.scrollToIndex(target.index, { ...target.options, cause });
    if (target.kind === 'key') return commands.scrollToKey(target.key, { ...target.options, cause });
    return commands.scrollToEnd({ behavior: target.behavior, cause });
  }

  #followItems(before: KeyIndex): void {
    const { keys, followOutput } = this.#render;
    this.#engine.recentEnd.forget();
    const added = keys.keys.length - before.keys.length;
    const isAppended =
      added > 0 &&
      keys.keys[0] === before.keys[0] &&
      keys.indexOf(before.keys.at(-1)) === before.keys.length - 1;
    if (isAppended && followOutput && this.#engine.followsEnd) {
      void this.#engine.commands.scrollToEnd({ behavior: followOutput, cause: 'follow-output' });
      return;
    }
    // Measuring the rows of a page that isn't followed would otherwise pull the list to its new end.
    if (isAppended && !followOutput && added > 1) this.#engine.setSticky(false);
    this.#pendingCause = 'layout-adjustment';
  }

  #keepPlace(place: ViewportSnapshot | undefined, remeasure: boolean): void {
    const { arbiter, commands } = this.#engine;
    const mayMove = this.#render.active && this.#isPositioned && arbiter.isFree && !arbiter.hasPendingScroll;
    if (remeasure) {
      this.#pendingCause = 'layout-adjustment';
      this.viewport.virtualizer.measure();
      this.viewport.measureRows();
    }
    if (!mayMove || !place) return;
    if (place.atEnd) void commands.scrollToEnd({ behavior: 'instant', cause: 'layout-adjustment' });
    else void this.#scrollToAnchor(place, 'layout-adjustment');
  }

  #deactivate(): void {
    this.#engine.arbiter.cancel('inactive');
    this.#engine.setSticky(false);
    this.#reporter.save();
  }

  #activate(place: ViewportSnapshot | undefined): void {
    const { arbiter } = this.#engine;
    this.#pendingCause = 'layout-adjustment';
    this.viewport.measureRows();
    const anchor = this.#render.keys.indexOf(place?.itemKey) >= 0 ? place : this.viewport.snapshot();
    if (this.#isPositioned && anchor) void this.#scrollToAnchor(anchor, 'layout-adjustment');
    if (this.#undeliveredResult) this.#render.onInitialTargetSettled?.(this.#undeliveredResult);
    this.#undeliveredResult = undefined;
    requestAnimationFrame(() => this.#isMounted && this.#reporter.report(arbiter.activity, true));
  }

  #scrollToAnchor(
    { itemKey, viewportOffset }: NonNullable<MessageListState['anchor']>,
    cause: ScrollCause,
  ): Promise<ScrollResult> {
    return this.#engine.commands.scrollToKey(itemKey, {
      align: 'start',
      behavior: 'instant',
      offset: viewportOffset,
      cause,
    });
  }
}

function hasLayoutChanged(a: ListRender, b: ListRender): boolean {
  return (
    !Object.is(a.layoutKey, b.layoutKey) ||
    a.headerHeight !== b.headerHeight ||
    a.footerHeight !== b.footerHeight ||
    a.insets.start !== b.insets.start ||
    a.insets.end !== b.insets.end
  );
}
