/*
 * Passes text both ways between the editor and the owner's draft. A new `value` is written into
 * the editor, and an edit by the user goes first to the prompt tracker and then to the owner.
 */
import type { SenderHandle } from '@agent-ui/chat/sender/sender-props';
import { type SenderValue, textToValue, valueToText } from '@agent-ui/chat/sender/value/sender-value';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useEffect, useRef, useState } from 'react';
import { useQuickInputSelection } from '../home/use-quick-input-selection';
import type { HalvetBotComposerProps } from './composer-props';

/** Keeps the rich text editor and the owner's plain text draft in step. */
export function useComposerEditor({ value, onValueChange, onQuickInputSelect }: HalvetBotComposerProps) {
  const senderRef = useRef<SenderHandle>(null);
  const isWriting = useRef(false);
  // Converted once; later values arrive through `write`.
  const [initialContent] = useState(() => textToValue(value));

  const readText = useStableCallback(() =>
    senderRef.current?.getEditor() ? valueToText(senderRef.current.getValue()) : value,
  );
  const write = useStableCallback((text: string) => {
    // The owner's echo of the user's own edit must not move the caret.
    if (readText() === text) return;
    // `onContentChange` ignores changes while this is set. Otherwise a write from outside would be
    // reported back to the owner as an edit by the user.
    isWriting.current = true;
    try {
      senderRef.current?.setValue(textToValue(text));
    } finally {
      isWriting.current = false;
    }
  });
  useEffect(() => write(value), [write, value]);

  const setText = (text: string) => {
    write(text);
    onValueChange?.(text);
  };
  const { tracker, select } = useQuickInputSelection({
    value,
    setValue: setText,
    onSelect: onQuickInputSelect,
  });

  const onContentChange = (content: SenderValue) => {
    if (isWriting.current || !onValueChange) return;
    const text = valueToText(content);
    tracker.edit(text, caretOffset(senderRef.current));
    onValueChange(text);
  };
  const focus = () => void senderRef.current?.getEditor()?.commands.focus('end');

  return { senderRef, initialContent, onContentChange, readText, setText, focus, selectQuickInput: select };
}

/**
 * Measures the caret in the plain text, with one character for each break: after the "c" of the
 * paragraphs "ab" and "c" it is 4. A selected range gives undefined.
 */
function caretOffset(sender: SenderHandle | null): number | undefined {
  const state = sender?.getEditor()?.state;
  return state?.selection.empty
    ? state.doc.textBetween(0, state.selection.from, '\n', '\n').length
    : undefined;
}
