/*
 * Tells the caller how far rendering has come, from effects that run once React has updated the
 * page. One effect reports trees and the other the end of the text, and each keeps its last report
 * in a ref. Results that aren't complete trigger neither.
 */
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import type { Root } from 'mdast';
import { type RefObject, useEffect, useRef } from 'react';
import { endNodeType } from './markdown-node-type';
import type { AgenticMarkdownCoreProps } from './markdown-props';
import type { MarkdownPipelineResult } from './pipeline/markdown-pipeline';

type Reports = Pick<AgenticMarkdownCoreProps, 'onAstChange' | 'onHop' | 'onFinished'>;

/** Reports each complete tree, and the moment when `shownText` has caught up with `markdown`. */
export function useProgressReports(
  root: RefObject<HTMLElement | null>,
  result: MarkdownPipelineResult,
  { markdown, shownText }: { markdown: string; shownText: string },
  { onAstChange, onHop, onFinished }: Reports,
): void {
  const previous = useRef<{ ast: Root; text: string }>(undefined);
  const finished = useRef<{ markdown: string; source: string }>(undefined);

  const reportTree = useStableCallback((ast: Root) => {
    // The text is read after the update, so it belongs to this tree. It is empty when nobody
    // listens to `onHop`, and so is the next report's `prevRenderedText`.
    onAstChange?.(ast);
    // Reading the text of a long document is too expensive to do for nobody.
    const text = (onHop && root.current?.textContent) || '';
    onHop?.({
      ast,
      prevAst: previous.current?.ast,
      renderedText: text,
      prevRenderedText: previous.current?.text ?? '',
      endNodeType: endNodeType(ast),
      prevEndNodeType: endNodeType(previous.current?.ast),
    });
    previous.current = { ast, text };
  });
  useEffect(() => {
    if (result.complete) reportTree(result.markdownAst);
  }, [result, reportTree]);

  useEffect(() => {
    const { complete, source } = result;
    if (!onFinished || !complete || shownText !== markdown) return;
    // A new result object or a new `onFinished` function runs this effect again for the same text,
    // which must not be reported twice.
    if (finished.current?.markdown === markdown && finished.current.source === source) return;
    finished.current = { markdown, source };
    onFinished();
  }, [result, shownText, markdown, onFinished]);
}
