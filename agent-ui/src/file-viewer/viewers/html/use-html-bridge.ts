/*
 * Runs the application's end of the message exchange with the preview frame. One effect listens on
 * the window and posts the annotations, both at once and whenever the frame says it is ready.
 * Selections from the frame are reshaped and passed to `emitSelection`. Both directions carry the
 * channel name and the frame's token, and messages without them are dropped.
 */
import { isPlainObject, type PlainObject } from '@ui-base/records/plain-object';
import { randomHex } from '@ui-base/text/hex';
import { type RefObject, useEffect } from 'react';
import { annotationFillColor, readAnnotationTheme } from '../../annotations/annotation-theme';
import type { EmitSelection, ViewerAnnotation, ViewerSelection } from '../../viewer-selection';
import { BRIDGE_CHANNEL } from './sanitize-html-document';

interface HtmlBridgeInputs {
  frameRef: RefObject<HTMLIFrameElement | null>;
  /** Absent while the frame has no bridge. */
  token: string | undefined;
  /**
   * A new array restarts the effect and is sent again, even if its contents are equal.
   */
  annotations: readonly ViewerAnnotation[];
  emitSelection: EmitSelection | undefined;
}

/** The viewer's side of the bridge: sends annotations to the frame and reports its selections. */
export function useHtmlBridge({ frameRef, token, annotations, emitSelection }: HtmlBridgeInputs): void {
  useEffect(() => {
    if (!token) return;

    function sendAnnotations(): void {
      const theme = readAnnotationTheme(frameRef.current);
      const colored = annotations.map(({ anchor, color, id }) => ({
        anchor,
        color: annotationFillColor(color, theme),
        id,
      }));
      const message = { type: 'annotations:set', channel: BRIDGE_CHANNEL, token, annotations: colored };
      // A sandboxed frame has no origin that could be named.
      frameRef.current?.contentWindow?.postMessage(message, '*');
    }

    function receive({ source, data }: MessageEvent<unknown>): void {
      // The frame is looked up for each message, so the check follows the element that is mounted
      // now.
      if (source !== frameRef.current?.contentWindow || !isPlainObject(data)) return;
      if (data.channel !== BRIDGE_CHANNEL || data.token !== token) return;
      if (data.type === 'ready') sendAnnotations();
      // A message without a payload clears the selection.
      if (data.type === 'selection')
        emitSelection?.(isPlainObject(data.payload) ? toSelection(data.payload) : null);
    }

    window.addEventListener('message', receive);
    // Reaches a bridge that is already listening, as when only the annotations changed; one still
    // loading asks with `ready` later.
    sendAnnotations();
    return () => window.removeEventListener('message', receive);
  }, [frameRef, token, annotations, emitSelection]);
}

export function createBridgeToken(): string {
  // Throws rather than fall back to a token that could be guessed.
  if (!globalThis.crypto?.getRandomValues) throw new Error('Secure random values are unavailable');
  return randomHex(16);
}

/**
 * Splits the flat message in two: the rectangles go to the outer anchor, the path, offsets and
 * contexts to the inner one. Rectangles that are no array become an empty list.
 */
function toSelection(payload: PlainObject): ViewerSelection {
  const { contentHash, contextAfter, contextBefore, endOffset, node, rects, startOffset, text, xpath } =
    payload;
  const anchor = { contextAfter, contextBefore, endOffset, startOffset, xpath };
  return {
    anchor: { rects: Array.isArray(rects) ? rects : [] },
    fileType: 'html',
    payload: { type: 'preview', anchor, contentHash, node, text },
    viewMode: 'preview',
  };
}
