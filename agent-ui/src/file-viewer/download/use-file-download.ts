import { isAbortError } from '@shared/thrown-values';
import { useEffect, useRef } from 'react';
import type { WorkState } from '../lifecycle/work-state';
import { isValidSource } from '../readers/source-details';
import type { ViewerSource } from '../viewer-source';
import { downloadSource } from './download-source';

interface FileDownloadOptions {
  source: ViewerSource;
  work: WorkState;
  onDownload?(reason: string): void;
  onError(failure: unknown): void;
}

/** Returns the download action, or nothing for an invalid source. One download runs at a time. */
export function useFileDownload({ source, work, onDownload, onError }: FileDownloadOptions) {
  const running = useRef<AbortController>(undefined);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another source aborts the download
  useEffect(() => () => running.current?.abort(), [source]);

  async function download(reason: string): Promise<void> {
    if (running.current && !running.current.signal.aborted) return;
    const controller = new AbortController();
    running.current = controller;
    try {
      await downloadSource(source, 'main' in work ? work.main : undefined, controller.signal);
      onDownload?.(reason);
    } catch (failure) {
      if (!controller.signal.aborted && !isAbortError(failure)) onError(failure);
    } finally {
      controller.abort();
    }
  }

  return isValidSource(source) ? download : undefined;
}
