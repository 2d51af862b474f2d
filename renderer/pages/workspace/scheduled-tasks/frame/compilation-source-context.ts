import type { QueryKey } from '@tanstack/react-query';
import type { CompileFileInfo } from '@workspace-ui/server/compile-records';
import { createContext, useContext } from 'react';
import type { CompilationSource } from '../model/compile-data-source';

interface CompilationSourceValue {
  source: CompilationSource;
  /** The prefix of every compile query key in the page's scope. */
  scopeKey: QueryKey;
}

/** Installed around the details of one compile task. */
export const CompilationSourceContext = createContext<CompilationSourceValue | undefined>(undefined);

export function useCompilationSource(): CompilationSourceValue {
  const value = useContext(CompilationSourceContext);
  if (!value) throw new Error('Compilation details require a data source');
  return value;
}

/** Reads a file's information. The file counts as writable only if the data source says so. */
export async function readWikiFileInfo(
  source: CompilationSource,
  uri: string,
  { signal, statOnly }: { signal?: AbortSignal; statOnly?: boolean } = {},
): Promise<CompileFileInfo & { canWrite: boolean }> {
  if (!source.fileInfo) throw new Error('File information is unavailable');
  const info = await source.fileInfo(uri, signal, { statOnly });
  return { ...info, canWrite: info.canWrite === true };
}
