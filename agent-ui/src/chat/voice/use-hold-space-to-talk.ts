import type { Editor } from '@tiptap/core';
import { useEffect, useEffectEvent } from 'react';
import { isDictating } from './dictation/dictation-client';
import type { VoiceInputSession } from './dictation/use-voice-input-session';

const HOLD_DELAY_MS = 300;

const isSpace = ({ code, key }: KeyboardEvent) => code === 'Space' || key === ' ';

/** A tap on Space types a blank on release; holding it dictates until the release. Off without a session. */
export function useHoldSpaceToTalk(
  getEditor: () => Editor | null,
  session: VoiceInputSession | undefined,
): void {
  const getSession = useEffectEvent(() => session);

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let talking: VoiceInputSession | undefined;
    const isHeld = () => timer !== undefined || talking !== undefined;
    const finish = (typeBlank: boolean) => {
      if (timer !== undefined && typeBlank) insertBlank(getEditor());
      clearTimeout(timer);
      talking?.actions.stop();
      timer = undefined;
      talking = undefined;
    };

    const onKeyDown = (event: KeyboardEvent) => {
      // Fast typists press the next key before they release Space, and the blank belongs before that key.
      if (!isSpace(event) && timer !== undefined) finish(true);
      const current = getSession();
      const editor = getEditor();
      const hasModifier = event.altKey || event.ctrlKey || event.metaKey || event.shiftKey;
      if (!current || !isSpace(event) || hasModifier || event.isComposing || event.defaultPrevented) return;
      if (
        !editor?.isEditable ||
        event.target !== editor.view.dom ||
        (!isHeld() && isDictating(current.state))
      )
        return;
      event.preventDefault();
      if (event.repeat || isHeld()) return;
      timer = setTimeout(() => {
        timer = undefined;
        talking = getSession();
        talking?.actions.start();
      }, HOLD_DELAY_MS);
    };

    const listeners = new AbortController();
    const { signal } = listeners;
    window.addEventListener('keydown', onKeyDown, { signal });
    window.addEventListener('keyup', (event) => isSpace(event) && finish(true), { signal, capture: true });
    window.addEventListener('blur', () => finish(false), { signal });
    return () => {
      listeners.abort();
      finish(false);
    };
  }, [getEditor]);
}

/** Goes through the editor's input handlers, so that the blank still ends a link or starts a list. */
function insertBlank(editor: Editor | null): void {
  if (!editor) return;
  const { view } = editor;
  const { from, to } = view.state.selection;
  const insert = () => view.state.tr.insertText(' ').scrollIntoView();
  if (!view.someProp('handleTextInput', (handle) => handle(view, from, to, ' ', insert)))
    view.dispatch(insert());
}
