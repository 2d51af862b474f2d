/*
 * Runs the loading steps of a preview in a fixed order: open the resources, resolve an adapter,
 * load its component, admit the file, prepare its data. Each stage is announced through the
 * listener, while the task supplies the abort signal and takes ownership of prepared data.
 * Failures leave as exceptions, which the session turns into a download fallback or an error.
 * Content resources pass through admit, which may assess a file twice; reference resources skip
 * it.
 */
import { FULL_ADMISSION, type PreviewAdmission } from '../admission/preview-admission';
import type { ViewerEnvironment } from '../config/viewer-environment';
import { ContentResource } from '../readers/content-resource';
import {
  adaptResourceToMode,
  bindPreviewReadLimits,
  createPreviewResource,
  createResourceMap,
} from '../readers/open-readers';
import { DownloadFallbackError } from '../readers/reader-errors';
import { sourceFileName } from '../readers/source-details';
import type { AdapterRegistry } from '../registry/adapter-registry';
import { currentFileType } from '../registry/file-types';
import { resolveAdapter } from '../registry/resolve-adapter';
import type { ViewerAdapter } from '../viewer-adapter';
import type { ViewerProgress } from '../viewer-props';
import type { ViewerResource, ViewerSource } from '../viewer-source';
import type { PreviewTask } from './preview-task';
import type { ReadyState } from './work-state';

export interface PreviewInputs {
  source: ViewerSource;
  registry: AdapterRegistry;
  resources: readonly ViewerResource[] | undefined;
  env: ViewerEnvironment;
}

/**
 * The session implements these callbacks. It ignores enter and reportProgress once the task has
 * stopped, but passes onAdmission straight on.
 */
export interface LoadListener {
  enter(state: 'loading' | 'assessing' | 'preparing'): void;
  reportProgress(progress: ViewerProgress): void;
  onAdmission(admission: PreviewAdmission): void;
  /** Resolves to whether the user wants a large file previewed. */
  confirm(admission: PreviewAdmission, main: ContentResource): Promise<boolean>;
  onDisposeFailure(failure: unknown): void;
}

/**
 * Takes a source to the point where its viewer can be mounted. Rejects with a download reason if the file
 * cannot be shown, and with an abort once the task has stopped.
 */
export async function loadPreview(
  inputs: PreviewInputs,
  task: PreviewTask,
  listener: LoadListener,
): Promise<ReadyState> {
  const { source, registry } = inputs;
  const { signal } = task;
  const { reportProgress } = listener;
  // The session queues the load as a microtask, so the task can already be stopped when it begins.
  signal.throwIfAborted();

  const opened = createPreviewResource(
    source,
    source.mode === 'reference' ? 'reference-based' : 'content-based',
    { signal },
  );
  const resources = createResourceMap(inputs.resources ?? [], { signal });
  const resolution = await resolveAdapter(
    registry,
    source,
    opened instanceof ContentResource ? opened : undefined,
  );
  signal.throwIfAborted();
  if (!resolution) throw new DownloadFallbackError('No adapter takes this file.', 'unsupported');

  const { adapter } = resolution;
  const main = adaptResourceToMode(opened, adapter.mode, signal);
  // The limits are bound before the adapter assesses or prepares the file, so that those reads
  // already fall under them.
  if (adapter.readLimits) bindPreviewReadLimits(main, resources, adapter.readLimits);

  listener.enter('loading');
  const { Component } = await adapter.load({ fileName: sourceFileName(source), signal, reportProgress });
  signal.throwIfAborted();

  // A reference resource keeps an undefined admission, for which MountedViewer substitutes
  // FULL_ADMISSION.
  const admission =
    main instanceof ContentResource ? await admit(adapter, main, inputs.env, signal, listener) : undefined;

  let prepared: unknown;
  if (adapter.prepare) {
    listener.enter('preparing');
    prepared = await adapter.prepare(main, { admission, resources, signal, reportProgress });
    // There is deliberately no abort check between prepare and this call: a throw there would lose
    // the data without disposing it. If the task has stopped, ownPrepared disposes at once and the
    // session drops the returned state.
    task.ownPrepared(() => disposePrepared(adapter, prepared).catch(listener.onDisposeFailure));
  }
  const fileType = currentFileType(adapter, source);
  return { state: 'ready', Component, adapter, admission, fileType, main, prepared, resources };
}

/** A URL may declare no size or a wrong one; it is then assessed again, with the size that was read. */
async function admit(
  adapter: ViewerAdapter,
  main: ContentResource,
  env: ViewerEnvironment,
  signal: AbortSignal,
  listener: LoadListener,
): Promise<PreviewAdmission> {
  const fileType = currentFileType(adapter, main.source);
  for (;;) {
    listener.enter('assessing');
    const { fileName, fileSize: size, mimeType } = await main.getMeta();
    const admission =
      (await adapter.assess?.(main, { env, fileName, fileType, mimeType, size })) ?? FULL_ADMISSION;
    // The check has to precede onAdmission, which would otherwise tell the host about a preview
    // that has ended.
    signal.throwIfAborted();
    listener.onAdmission(admission);

    const { mode, reason = 'unsupported', description, limit } = admission;
    if (mode === 'download')
      throw new DownloadFallbackError('The file was not admitted.', reason, description);
    if (mode === 'confirm' && !(await listener.confirm(admission, main)))
      throw new DownloadFallbackError('The user has cancelled the preview.', 'preview-cancelled');
    listener.enter('preparing');
    if (mode === 'partial') {
      // A partial preview returns before getBlob below, so admission doesn't read the whole file.
      // A limit of 0 bytes still counts as a limit.
      if (limit?.bytes !== undefined) main.setPreviewLimit(limit.bytes);
      return admission;
    }
    const readSize = (await main.getBlob()).size;
    // With no declared size, a first pass may see undefined and then read 5000 bytes; the sizes
    // differ, so the loop assesses again and returns once getMeta also gives 5000. A size declared
    // on the source ends the loop in the first pass. A confirmed file counts as fully admitted
    // from here on.
    if (main.source.size !== undefined || readSize === size)
      return mode === 'confirm' ? FULL_ADMISSION : admission;
  }
}

/**
 * Being async, this turns a synchronous throw from the adapter into a rejection, which the
 * caller's catch can then report.
 */
async function disposePrepared(adapter: ViewerAdapter, prepared: unknown): Promise<void> {
  await adapter.disposePrepared?.(prepared);
}
