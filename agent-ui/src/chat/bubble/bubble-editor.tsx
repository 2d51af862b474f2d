/*
 * An edit form for a message that keeps the draft in local state and hands it over on
 * confirmation. Neither button closes the form, so the parent has to remove it.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { useState } from 'react';

interface BubbleEditorProps {
  block: string;
  initialText: string;
  minWidth: number | undefined;
  confirmLabel: string;
  cancelLabel: string;
  onConfirm?(text: string): void;
  onCancel?(): void;
}

export function BubbleEditor({
  block,
  initialText,
  minWidth,
  confirmLabel,
  cancelLabel,
  onConfirm,
  onCancel,
}: BubbleEditorProps) {
  // `initialText` is read on mount alone. A later value leaves the draft untouched, and a fresh
  // start needs a new mount.
  const [text, setText] = useState(initialText);
  return (
    <div className={`${block}__edit`} style={{ minWidth }}>
      <textarea
        ref={focusAtEnd}
        className={`${block}__edit-textarea`}
        rows={1}
        value={text}
        onChange={(event) => setText(event.target.value)}
      />
      <div className={`${block}__edit-actions`}>
        <Button
          size="small"
          variant="text"
          className={`${block}__edit-btn ${block}__edit-btn--cancel`}
          onClick={() => onCancel?.()}
        >
          {cancelLabel}
        </Button>
        <Button
          size="small"
          variant="primary"
          className={`${block}__edit-btn ${block}__edit-btn--confirm`}
          onClick={() => onConfirm?.(text)}
        >
          {confirmLabel}
        </Button>
      </div>
    </div>
  );
}

/**
 * Being a module-level function, this ref callback keeps its identity, so React does not call it
 * again while the user types. An inline function would move the caret to the end on each render.
 * The argument is null on unmount.
 */
function focusAtEnd(area: HTMLTextAreaElement | null): void {
  area?.focus();
  area?.setSelectionRange(area.value.length, area.value.length);
}
