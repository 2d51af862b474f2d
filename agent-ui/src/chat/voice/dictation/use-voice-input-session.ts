/*
 * Connects a dictation client to a rich text editor inside a React component. The client is
 * created once and asks for its options when it needs them; each transcript goes through a writer
 * that tracks the dictated characters. The writer is created at the first transcript and released
 * at the final text, a failure, a new start or the unmount. Releasing it without a transcript
 * leaves the text in the editor, and an empty transcript removes it.
 */
import type { RichTextAreaHandle } from '@agent-ui/chat/sender/editor/rich-text-area-props';
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { useObservable } from '@ui-base/state/use-observable';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { type RefObject, useEffect, useMemo, useRef, useState } from 'react';
import { DictationClient, type DictationOptions, type DictationState, isDictating } from './dictation-client';
import { type DictationError, describeFailure } from './dictation-failure';
import { buildDictationUrl, type DictationAddress } from './dictation-url';
import { TranscriptWriter } from './transcript-writer';

export type EditorRef = RefObject<Pick<RichTextAreaHandle, 'getEditor'> | null>;

export interface VoiceInputOptions
  extends DictationAddress,
    Pick<DictationOptions, 'language' | 'sampleRate' | 'segmentDuration'> {
  onError?(error: DictationError): void;
}

export interface VoiceInputSession {
  state: DictationState;
  actions: {
    start(): void;
    /** Ends the recording and keeps the text. */
    stop(): void;
    /** Ends the recording and removes the dictated text. */
    cancel(): void;
    /** Leaves the error state. During a recording it cancels. */
    dismiss(): void;
    retry(): void;
  };
}

/** Dictates into an editor. The transcript goes after the draft, and typing meanwhile is kept. */
export function useVoiceInputSession(editorRef: EditorRef, options: VoiceInputOptions) {
  const translate = useAgenticTranslation('voiceInput');
  const writer = useRef<TranscriptWriter>(undefined);
  const serviceUrl = buildDictationUrl(options);

  const finishWriting = useStableCallback((transcript?: string) => {
    writer.current?.finish(transcript);
    writer.current = undefined;
  });
  const getOptions = useStableCallback(
    (): DictationOptions => ({
      serviceUrl,
      translate,
      language: options.language ?? 'zh-CN',
      sampleRate: options.sampleRate,
      segmentDuration: options.segmentDuration,
      onTranscript({ text, isFinal }) {
        const editor = editorRef.current?.getEditor();
        // Later transcripts reuse this writer, because it alone knows which characters to replace.
        if (editor) writer.current ??= new TranscriptWriter(editor);
        if (isFinal) finishWriting(text);
        else writer.current?.write(text);
      },
      onError(error) {
        // The text that was recognised before the failure stays in the editor.
        finishWriting();
        options.onError?.(error);
      },
    }),
  );
  const [client] = useState(() => new DictationClient(getOptions));
  useEffect(
    () => () => {
      // The cancel reports no transcript, so the text dictated so far stays in the editor after an
      // unmount.
      client.cancel();
      finishWriting();
    },
    [client, finishWriting],
  );

  const actions = useMemo<VoiceInputSession['actions']>(() => {
    const start = () => {
      // Lets go of the earlier dictation, so its text becomes part of the draft and the new
      // transcript doesn't replace it.
      finishWriting();
      client.start();
    };
    const cancel = () => {
      // The status must be read before the client resets it. In the error state the writer is
      // already released, so dismissing the error keeps the recognised text.
      if (isDictating(client.state.getSnapshot())) finishWriting('');
      client.cancel();
    };
    const retry = () => {
      // After an error this keeps the earlier text and dictates after it; during a recording it
      // removes the text first.
      cancel();
      start();
    };
    return { start, stop: () => client.stop(), cancel, dismiss: cancel, retry };
  }, [client, finishWriting]);

  /** Reports a missing address to `onError`, without entering the error state. */
  const requireAddress = (): boolean => {
    // The client's own start would show an error row for the same failure; here the caller decides
    // what to do.
    if (!serviceUrl) options.onError?.(describeFailure('missingConfig', translate));
    return serviceUrl !== '';
  };
  return { state: useObservable(client.state), actions, requireAddress };
}
