import type { WorkspaceSnapshot } from '@shared/connections';
import type { CompileDataSource } from '../model/compile-data-source';
import {
  listCompilations,
  listConfigs,
  readConfiguration,
  setCompilationAutoUpdate,
  updateConfiguration,
} from './configuration-requests';
import { countConflicts, listDirectory, readFileInfo, searchDirectory } from './directory-requests';
import { listImports, updateImport } from './import-task-requests';
import { cancelRun, readRun, readRunOutputs, readRuns, readRuntime, startRun } from './run-requests';
import { listVersions, readContent, readDiff, readImage, restore } from './snapshot-requests';

/** The desktop's data source. The main process sends each request with the active connection's credentials. */
export function createCompileDataSource(snapshot: WorkspaceSnapshot): Required<CompileDataSource> {
  const userId = snapshot.selection?.userId || 'default';
  return {
    listImports: (signal) => listImports(snapshot, signal),
    updateImport: (update) => updateImport(snapshot, update),
    listCompilations,
    countCompilationConflicts: countConflicts,
    setCompilationAutoUpdate,
    compilation: {
      async readConfig(name, cursor, signal) {
        const [config, runs] = await Promise.all([
          readConfiguration(name, signal),
          readRuns(name, cursor, signal),
        ]);
        return { config, ...runs };
      },
      readConfiguration,
      listConfigs,
      update: updateConfiguration,
      countConflicts,

      readRuns,
      readRun,
      readRunOutputs,
      readRuntime,
      run: startRun,
      cancel: cancelRun,

      fileInfo: readFileInfo,
      listDirectory: (uri, offset, limit, signal) => listDirectory({ uri, offset, limit, userId }, signal),
      searchDirectory,

      listVersions,
      readContent,
      readDiff,
      readImage,
      restore,
    },
  };
}
