import { useEffect, useState } from 'react';
import type { ContentViewerProps } from '../../viewer-props';
import { CORRUPT_DOCX, type PreparedWord } from './prepare-word';
import { type LayoutResult, renderLayout } from './render-layout';
import { renderReading } from './render-reading';
import type { ShadowContent } from './shadow-content';

/** Renders the document for the view mode, and falls back to reading mode when the layout is not sound. */
export function useWordDocument(viewer: ContentViewerProps<PreparedWord>) {
  const { prepared, viewMode, onViewerStateChange, fallbackToDownload } = viewer;
  const wantsLayout = viewMode !== 'reading';
  const [result, setResult] = useState<LayoutResult>();
  const [reading, setReading] = useState<ShadowContent>();
  const fallbackReason = result?.ok === false ? result.reason : undefined;
  const isReading = !wantsLayout || fallbackReason !== undefined;

  useEffect(() => {
    if (!wantsLayout) return;
    let isCurrent = true;
    // Choosing the layout again after a fallback retries it.
    setResult(undefined);
    void renderLayout(prepared).then((next) => {
      if (!isCurrent) return;
      setResult(next);
      if (!next.ok) onViewerStateChange({ viewMode: 'reading' });
    });
    return () => {
      isCurrent = false;
    };
  }, [prepared, wantsLayout, onViewerStateChange]);

  useEffect(() => {
    if (!isReading) return;
    let isCurrent = true;
    renderReading(prepared).then(
      (content) => isCurrent && setReading(content),
      () => isCurrent && fallbackToDownload(CORRUPT_DOCX),
    );
    return () => {
      isCurrent = false;
      setReading(undefined);
    };
  }, [prepared, isReading, fallbackToDownload]);

  return {
    mode: isReading ? ('reading' as const) : ('layout' as const),
    layout: !isReading && result?.ok ? result.layout : undefined,
    reading: isReading ? reading : undefined,
    fallbackReason,
  };
}
