import type { WorkspaceSnapshot } from '@shared/connections';
import type { KxClient } from '@workspace-ui/client/kx-client';
import { isMissingResourceError } from '@workspace-ui/client/kx-client-error';
import { resolveHomeUri } from '@workspace-ui/components/directory-tree/home-resolution';
import {
  listCompileConfigs,
  readCompileConfig,
  updateCompileConfig,
} from '@workspace-ui/server/compile-configurations';
import type { CompileConfigUpdateInput } from '@workspace-ui/server/compile-records';
import {
  listCompileRuns,
  listRunOutputs,
  readCompileRun,
  startCompileRun,
} from '@workspace-ui/server/compile-runs';
import { downloadResource } from '@workspace-ui/server/content';
import { parseRuntimeTask } from '@workspace-ui/server/parse-compile-records';
import { cancelTask, readTask } from '@workspace-ui/server/tasks';
import {
  listCommits,
  readVersionContent,
  readVersionDiff,
  restoreVersion,
} from '@workspace-ui/server/versions';
import type { CompilationSource, CompileDataSource } from '../model/compile-data-source';
import { CompileConfigNotFoundError } from '../model/compile-errors';
import { countCompileConflicts } from '../model/count-compile-conflicts';
import { SCAN_PAGE_SIZE } from '../queries/all-pages';
import { withCompileErrors } from './compile-errors-of-requests';
import { listDirectory, readFileInfo, searchDirectory } from './directory-requests';
import { listImports, updateImport } from './import-task-requests';

const LIST_PAGE_SIZE = 20;
const VERSIONS_PAGE_SIZE = 20;

/** The desktop's data source: gives the server's requests the names that the scheduled-task page uses. */
export function createCompileDataSource(
  client: KxClient,
  snapshot: WorkspaceSnapshot,
): Required<CompileDataSource> {
  const compilation = createCompilationSource(client, snapshot.selection?.userId || 'default');
  return {
    ...withCompileErrors({
      listImports: (signal?: AbortSignal) => listImports(client, snapshot, signal),
      updateImport: (update) => updateImport(client, snapshot, update),
      listCompilations: (signal, cursor) =>
        listCompileConfigs(client, { cursor, limit: LIST_PAGE_SIZE }, { signal }),
      readUserRoot: (signal) => resolveHomeUri(client, { signal }),
      countCompilationConflicts: compilation.countConflicts,
      /** Reads the configuration first, because the server takes only a whole one. */
      async setCompilationAutoUpdate(name, autoUpdate) {
        const config = await readConfiguration(client, name);
        if (config.autoUpdate === autoUpdate) return config;
        if (autoUpdate && !config.schedule) throw new Error('当前任务没有可恢复的定时周期配置');
        return saveConfiguration(client, { ...config, autoUpdate });
      },
    } satisfies Omit<Required<CompileDataSource>, 'compilation'>),
    compilation: withCompileErrors(compilation),
  };
}

function createCompilationSource(client: KxClient, userId: string) {
  const readRuns: CompilationSource['readRuns'] = (compileName, cursor, signal) =>
    listCompileRuns(client, { compileName, cursor }, { signal });
  return {
    async readConfig(name, cursor, signal) {
      const [config, runs] = await Promise.all([
        readConfiguration(client, name, signal),
        readRuns(name, cursor, signal),
      ]);
      return { config, ...runs };
    },
    readConfiguration: (name, signal) => readConfiguration(client, name, signal),
    async listConfigs(cursor, signal, pageSize = SCAN_PAGE_SIZE) {
      const { items, nextCursor } = await listCompileConfigs(client, { cursor, limit: pageSize }, { signal });
      return {
        items: items.map(({ name, skillUri, toUri }) => ({
          compileName: name,
          skillUri: skillUri || undefined,
          toUri,
        })),
        nextCursor,
      };
    },
    update: (input) => saveConfiguration(client, input),
    countConflicts: (uri: string, signal?: AbortSignal) => countCompileConflicts(client, uri, { signal }),
    readRuns,
    /** The outputs have a request of their own, so this page never has any. */
    readRun: async (compileName, taskId, _cursor, signal) => ({
      compileName,
      run: await readCompileRun(client, compileName, taskId, { signal }),
      outputs: [],
      nextCursor: '',
    }),
    readRunOutputs: (compileName, taskId, cursor, signal) =>
      listRunOutputs(client, taskId, { compileName, cursor }, { signal }),
    readRuntime: async (taskId, signal) => parseRuntimeTask(await readTask(client, taskId, {}, { signal })),
    async run(compileName, idempotencyKey) {
      const started = await startCompileRun(client, compileName, idempotencyKey);
      return { ...started, compileName, idempotencyKey, submitStatus: 'accepted' };
    },
    cancel: (taskId) => cancelTask(client, taskId),
    fileInfo: (uri, signal, options) => readFileInfo(client, uri, signal, options),
    listDirectory: (uri, offset, limit, signal) =>
      listDirectory(client, { uri, offset, limit, userId }, signal),
    searchDirectory: (keyword, signal) => searchDirectory(client, keyword, signal),
    async listVersions(uri, before, signal) {
      const page = await listCommits(client, uri, { before, limit: VERSIONS_PAGE_SIZE }, { signal });
      return { uri: page.uri, versions: page.commits, nextBeforeSnapshot: page.nextBefore };
    },
    async readContent(uri, commitId, signal) {
      const stored = await readVersionContent(client, { snapshot: commitId, path: uri }, { signal });
      return {
        uri,
        commitId,
        content: stored?.text ?? '',
        commitTimeSeconds: stored?.timestamp ?? null,
        isDeleted: !stored,
      };
    },
    async readDiff(path, fromCommitId, toCommitId, signal) {
      const diff = await readVersionDiff(client, path, { from: fromCommitId, to: toCommitId }, { signal });
      return { uri: diff.uri, fromCommitId: diff.from, toCommitId: diff.to, diffText: diff.text };
    },
    readImage: (uri) => downloadResource(client, uri),
    async restore({ uri, currentCommitId, restoreCommitId }) {
      const commits = { version: { snapshot: restoreCommitId }, latest: { snapshot: currentCommitId } };
      const { result, snapshot, uri: restored } = await restoreVersion(client, uri, commits);
      return { result, snapshotId: snapshot, uri: restored };
    },
  } satisfies Omit<Required<CompilationSource>, 'uploadSkill'>;
}

/** This page stores a missing instruction as an empty text, the file browser as null. */
const saveConfiguration = (client: KxClient, input: CompileConfigUpdateInput) =>
  updateCompileConfig(client, { ...input, instruction: input.instruction ?? '' });

async function readConfiguration(client: KxClient, name: string, signal?: AbortSignal) {
  try {
    return await readCompileConfig(client, name, { signal });
  } catch (error) {
    throw isMissingResourceError(error) ? new CompileConfigNotFoundError((error as Error).message) : error;
  }
}
