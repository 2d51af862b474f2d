import { Extension } from '@tiptap/core';
import { Plugin } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';

/** Uses a dragged tag as the drag image, and gives the editable element `className` during the drag. */
export function createDragState(className: string) {
  let frame = 0;
  const start = (view: EditorView, { target, dataTransfer }: DragEvent) => {
    const handle =
      target instanceof Element &&
      (target.closest('[data-drag-handle]') ?? target.querySelector(':scope > [data-drag-handle]'));
    if (!handle) return;
    dataTransfer?.setDragImage(handle, 0, 0);
    cancelAnimationFrame(frame);
    // Chromium cancels a drag when the page changes during `dragstart`.
    frame = requestAnimationFrame(() => view.dom.classList.add(className));
  };
  const end = (view: EditorView) => {
    cancelAnimationFrame(frame);
    view.dom.classList.remove(className);
    view.dom.blur();
  };
  return Extension.create({
    name: 'dragState',
    addProseMirrorPlugins: () => [
      new Plugin({ props: { handleDOMEvents: { dragstart: start, dragend: end, drop: end } } }),
    ],
    onDestroy: () => cancelAnimationFrame(frame),
  });
}
