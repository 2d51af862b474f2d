import { toError } from '@shared/thrown-values';
import { textOrNothing } from '@ui-base/records/plain-object';
import { canonicalHalvetUri, expandHomeAlias } from '@ui-base/resource-uri/halvet-uri';
import { ValueStore } from '@ui-base/state/value-store';
import { isAbortLikeError } from '@workspace-ui/client/aborted-request';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { isTimeout, withSignal } from '@workspace-ui/client/request-options';
import { hasDynamicIdentity } from '@workspace-ui/client/scoped/scoped-client';
import type { ResourceType } from '@workspace-ui/components/directory-tree/tree-entry-metadata';
import {
  type MonitoredOperation,
  startMonitoredOperation,
} from '@workspace-ui/monitoring/monitored-operation';
import { readStat } from '@workspace-ui/server/files';
import { normalizeTimestamp } from '@workspace-ui/server/normalize-timestamp';
import { isMarkdownFile, isMemoryUri } from '@workspace-ui/server/path-rules';
import type { FileEditingHost, WikiSaveStatus } from '../editing/file-editing';
import type { BodyCache } from '../reading/body-cache';
import type { HintReader } from '../reading/read-file-content';
import { loadPreview, type PreviewContent } from './load-preview';

export interface WikiSaveFeedback {
  status: WikiSaveStatus;
  /** The save has queued an update of the index. */
  indexing: boolean;
}

interface FileVersion {
  updatedAt?: string;
  size?: number;
}

interface StatMetadata extends FileVersion {
  isDirectory?: boolean;
  expiresAt?: string | number;
}

export interface PreviewState {
  content?: PreviewContent;
  error?: Error;
  /** The node's type, as the running or latest load assumed it. */
  type?: 'file' | 'directory';
  stat?: StatMetadata;
  monitoring?: MonitoredOperation;
  /** The content that the editor was opened on. It is shown until the editor closes, whatever a reload brings. */
  edited?: PreviewContent;
  wikiSave?: WikiSaveFeedback;
}

export interface PreviewSessionHost {
  /** The user's root, if it is known without asking the server. */
  home?: string;
  hintReader: HintReader;
  /** The file has to be read again. */
  onOutdated(): void;
  onWikiIndexingTask(taskId: string, uri: string): void;
}

export interface PreviewLoadInput {
  /** The node's data in the tree's listing. */
  type: ResourceType;
  listedUpdatedAt?: string;
  listedSize?: number;
  /** The tree's listing may be older than a refresh or a save. */
  isListingStale: boolean;
  bodyCache: BodyCache;
}

/** The preview of one URI in one request scope, through all of its reloads. */
export class PreviewSession {
  readonly state = new ValueStore<PreviewState>({});
  readonly #host: PreviewSessionHost;
  #lifetime = new AbortController();
  /** The version of the file that a finished load has read. */
  #loaded: FileVersion | undefined;

  constructor(
    readonly client: KxClient,
    readonly uri: string,
    readonly options: RequestOptions,
    host: PreviewSessionHost,
  ) {
    this.#host = host;
  }

  /** Returns the function that ends the session, and with it the editor's requests. */
  activate(): () => void {
    if (this.#lifetime.signal.aborted) this.#lifetime = new AbortController();
    return () => this.#lifetime.abort();
  }

  /** Starts a load, and returns the function that aborts it. The earlier content stays until the new one is there. */
  load(input: PreviewLoadInput): () => void {
    const controller = new AbortController();
    void this.#load(input, withSignal(this.options, controller.signal));
    return () => controller.abort();
  }

  async #load(input: PreviewLoadInput, options: RequestOptions & { signal: AbortSignal }): Promise<void> {
    const { uri } = this;
    const { signal } = options;
    const update = (changes: PreviewState) => signal.aborted || this.#update(changes);
    // Read again, an unchanged file would lose the reader's place.
    if (input.isListingStale && (await this.#isUnchanged(options))) return;
    if (signal.aborted) return;

    this.#loaded = undefined;
    const monitoring = startMonitoredOperation(this.client, 'file_browser_preview_load', signal);
    const client = monitoring?.client(this.client) ?? this.client;
    update({ monitoring, error: undefined, type: undefined });

    const needsStat = input.type === 'unknown' || input.isListingStale || !input.listedUpdatedAt;
    const stat = needsStat ? readStatMetadata(client, uri, options) : undefined;
    void stat?.then((metadata) => update({ stat: metadata }));
    const isDirectory =
      input.type === 'unknown' ? (await stat)?.isDirectory === true : input.type === 'directory';
    update({ type: isDirectory ? 'directory' : 'file' });

    const isCacheable = isMarkdownFile(uri) && isMemoryUri(uri) && !hasDynamicIdentity(client, options);
    const updatedAt = isCacheable ? (input.listedUpdatedAt ?? (await stat)?.updatedAt) : undefined;
    const bodyCache = updatedAt ? input.bodyCache(uri, updatedAt) : undefined;
    let hasPublished = false;
    try {
      await loadPreview(
        {
          client,
          uri,
          options,
          size: input.listedSize ?? stat?.then((metadata) => metadata?.size),
          hintReader: this.#host.hintReader,
          bodyCache,
          isDirectory,
          editingHost: this.#editingHost(),
        },
        (content) => {
          hasPublished = true;
          update({ content });
        },
      );
      const version = (await stat) ?? { updatedAt: input.listedUpdatedAt, size: input.listedSize };
      if (!isDirectory && !signal.aborted) this.#loaded = version;
    } catch (failure) {
      if ((signal.aborted || isAbortLikeError(failure)) && !isTimeout(signal.reason)) return;
      if (!hasPublished) monitoring?.fail(failure, 'protocol');
      this.#update({ error: toError(failure), ...(hasPublished ? {} : { content: undefined }) });
    }
  }

  /** Whether the preview shows the whole of what the last finished load has read, and the file is still the same. */
  async #isUnchanged(options: RequestOptions & { signal: AbortSignal }): Promise<boolean> {
    const loaded = this.#loaded;
    if (!loaded?.updatedAt || !this.state.getSnapshot().content) return false;
    const stat = await readStatMetadata(this.client, this.uri, options);
    if (options.signal.aborted || stat?.updatedAt !== loaded.updatedAt || stat.size !== loaded.size)
      return false;
    this.#update({ stat });
    return true;
  }

  #editingHost(): FileEditingHost {
    const { client, uri } = this;
    const options = withSignal(this.options, this.#lifetime.signal);
    return {
      client,
      uri,
      draftAddress: canonicalHalvetUri(expandHomeAlias(uri, this.#host.home)),
      options,
      saveOptions: this.options,
      hintReader: this.#host.hintReader,
      onOpenChange: (isOpen) =>
        this.#update({ edited: isOpen ? this.state.getSnapshot().content : undefined }),
      onOutdated: () => {
        // The old text must not show again.
        this.#update({ content: undefined, error: undefined });
        this.#host.onOutdated();
      },
      onWikiStatus: (status, taskId) => {
        if (options.signal.aborted) return;
        if (taskId) this.#host.onWikiIndexingTask(taskId, uri);
        this.#update({ wikiSave: status && { status, indexing: taskId !== undefined } });
      },
    };
  }

  #update(changes: PreviewState): void {
    this.state.set({ ...this.state.getSnapshot(), ...changes });
  }
}

/** The preview does without the metadata when the request fails. */
async function readStatMetadata(client: KxClient, uri: string, options: RequestOptions) {
  const stat = await readStat(client, uri, options).catch(() => undefined);
  if (!stat) return undefined;
  const metadata: StatMetadata = {
    isDirectory: (stat.isDir ?? stat.is_dir) === true,
    updatedAt: normalizeTimestamp(stat.modTime ?? stat.mtime ?? stat.updateTime),
    size: typeof stat.size === 'number' ? stat.size : undefined,
    expiresAt: typeof stat.expires_at === 'number' ? stat.expires_at : textOrNothing(stat.expires_at),
  };
  return metadata;
}
