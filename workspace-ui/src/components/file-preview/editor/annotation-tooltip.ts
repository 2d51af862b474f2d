/*
 * Shows the reasons for an annotated line while the pointer is on it. Pointer, keyboard, focus and
 * scroll events only dispatch a request; a state field turns it into a tooltip, or into null to
 * hide it, and CodeMirror renders the field's value. The plugin reads the same field back to skip
 * needless requests.
 */
import { type Extension, StateEffect, StateField } from '@codemirror/state';
import { type EditorView, showTooltip, type Tooltip, tooltips, ViewPlugin } from '@codemirror/view';
import type { EditorAnnotation } from '../model/file-editing-capability';

/** The annotations of each annotated line, by the line's start. */
export type AnnotatedLines = StateField<ReadonlyMap<number, readonly EditorAnnotation[]>>;

export const ANNOTATED_LINE = 'kx-file-preview__annotation-line';
export const ANNOTATED_GUTTER = 'kx-file-preview__annotation-gutter';
const TOOLTIP = 'kx-file-preview__annotation-tooltip';

/** Long enough for the pointer to cross from the line to the tooltip. */
const HIDE_DELAY_MS = 120;

/**
 * Carries the start of the line to show, or null to hide the tooltip.
 */
const showAtLine = StateEffect.define<number | null>();

export function annotationTooltip(lines: AnnotatedLines): Extension {
  const shown = StateField.define<Tooltip | null>({
    create: () => null,
    update(tooltip, { docChanged, effects, state }) {
      // An edit may move or remove the line, so the tooltip closes even if the same transaction
      // asks for one.
      if (docChanged) return null;
      const request = effects.findLast((effect) => effect.is(showAtLine));
      // Keeping the same object for the same line spares CodeMirror from building the tooltip
      // again.
      if (!request || request.value === tooltip?.pos) return tooltip;
      if (request.value === null) return null;
      // The line may have lost its annotations by now; then the tooltip closes.
      const annotations = state.field(lines).get(request.value);
      if (!annotations) return null;
      return {
        pos: request.value,
        above: true,
        arrow: true,
        create: () => ({ dom: renderTooltip(annotations) }),
      };
    },
    provide: (field) => showTooltip.from(field),
  });
  return [
    shown,
    ViewPlugin.define((view) => followPointer(view, shown)),
    tooltips({ position: 'absolute', tooltipSpace: (view) => view.dom.getBoundingClientRect() }),
  ];
}

function renderTooltip(annotations: readonly EditorAnnotation[]): HTMLElement {
  const content = document.createElement('div');
  content.className = `${TOOLTIP}-content`;
  for (const { reason, description } of annotations) {
    const paragraph = document.createElement('p');
    // Set as text, so markup in a reason shows literally. An empty reason falls back to the
    // description.
    paragraph.textContent = reason || description;
    content.appendChild(document.createElement('section')).append(paragraph);
  }
  const tooltip = document.createElement('div');
  tooltip.className = TOOLTIP;
  tooltip.setAttribute('role', 'tooltip');
  tooltip.append(content);
  return tooltip;
}

function followPointer(view: EditorView, shown: StateField<Tooltip | null>) {
  const lifetime = new AbortController();
  let hideTimer: ReturnType<typeof setTimeout> | undefined;

  const keep = () => {
    clearTimeout(hideTimer);
    // The reset matters: `hideSoon` starts a timer only while this is undefined.
    hideTimer = undefined;
  };
  const show = (lineStart: number | null) => {
    keep();
    // The pointer moves many times within a line; only a change of line is dispatched.
    if (lineStart !== (view.state.field(shown)?.pos ?? null))
      view.dispatch({ effects: showAtLine.of(lineStart) });
  };
  const hide = () => show(null);
  const hideSoon = () => {
    // Further moves don't extend the delay: if the pointer leaves at 0 ms and moves again at 100
    // ms, the tooltip still hides at 120 ms.
    if (view.state.field(shown)) hideTimer ??= setTimeout(hide, HIDE_DELAY_MS);
  };
  const isOver = ({ target }: Event, className: string) =>
    target instanceof Element && target.closest(`.${className}`);
  const listen = <Type extends keyof HTMLElementEventMap>(
    element: HTMLElement,
    type: Type,
    listener: (event: HTMLElementEventMap[Type]) => void,
  ) => element.addEventListener(type, listener, { signal: lifetime.signal });

  listen(view.dom, 'pointermove', (event) => {
    // Over the tooltip, a pending hide is cancelled. Over a line or its gutter cell, the height of
    // the pointer gives the line, as a gutter cell has no text position of its own.
    if (isOver(event, TOOLTIP)) keep();
    else if (!isOver(event, ANNOTATED_LINE) && !isOver(event, ANNOTATED_GUTTER)) hideSoon();
    else show(view.lineBlockAtHeight(event.clientY - view.documentTop).from);
  });
  listen(view.dom, 'pointerleave', hideSoon);
  listen(view.dom, 'pointerdown', (event) => !isOver(event, TOOLTIP) && hide());
  listen(view.dom, 'keydown', ({ key }) => key === 'Escape' && hide());
  listen(
    view.dom,
    'focusout',
    ({ relatedTarget }) => !view.dom.contains(relatedTarget as Node | null) && hide(),
  );
  // Scroll events don't bubble, so this needs the scrolling element itself.
  listen(view.scrollDOM, 'scroll', hide);
  return {
    destroy() {
      lifetime.abort();
      keep();
    },
  };
}
