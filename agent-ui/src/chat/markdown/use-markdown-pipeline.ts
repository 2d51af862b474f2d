import { useEffect, useId, useMemo, useReducer } from 'react';
import type { InsertedElement } from './pipeline/inserted-elements';
import { MarkdownPipeline, type MarkdownPipelineResult } from './pipeline/markdown-pipeline';
import type { PipelineOptions } from './pipeline/pipeline-stages';
import { useEqualValue } from './render/use-stable-props';

/** Converts the text. A large one arrives over several renders, between which the page stays responsive. */
export function useMarkdownPipeline(
  markdown: string,
  insertedElements: readonly InsertedElement[],
  options: PipelineOptions,
): MarkdownPipelineResult {
  const documentId = useId().replace(/[^a-z\d]/gi, '');
  const stableOptions = useEqualValue(options);
  const pipeline = useMemo(
    () => new MarkdownPipeline({ ...stableOptions, documentId }),
    [stableOptions, documentId],
  );
  const [step, takeStep] = useReducer((count: number) => count + 1, 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each step converts more of the same text
  const result = useMemo(
    () => pipeline.update(markdown, insertedElements),
    [pipeline, markdown, insertedElements, step],
  );

  useEffect(() => {
    if (result.complete) return;
    const timer = setTimeout(takeStep);
    return () => clearTimeout(timer);
  }, [result]);

  return result;
}
