import { isPlainObject } from '@ui-base/records/plain-object';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import { CompileRequestError } from '../../server-requests/compile-request-error';
import { proxyGetResult, proxyPostResult } from '../../server-requests/proxy-requests';
import type { CompilationListPage, CompileConfigListPage } from '../model/compile-data-source';
import { CompileConfigNotFoundError } from '../model/compile-errors';
import type { CompileConfigRecord, CompileConfigUpdateInput } from '../model/compile-records';
import { SCAN_PAGE_SIZE } from '../queries/all-pages';
import { normalizeCompilationListItem, normalizeCompileConfig } from './normalize-compile-records';
import { filledText, requireList, requireRecord } from './response-fields';

const LIST_PAGE_SIZE = 20;
const NOT_FOUND_CODES = ['NOT_FOUND', 'NotFound', 'ResourceNotExist', 'ResourceNotFound'];

export const listCompilations = (signal?: AbortSignal, cursor?: string): Promise<CompilationListPage> =>
  readConfigsPage(cursor, LIST_PAGE_SIZE, signal);

export async function listConfigs(
  cursor: string | undefined,
  signal?: AbortSignal,
  pageSize = SCAN_PAGE_SIZE,
): Promise<CompileConfigListPage> {
  const { items, nextCursor } = await readConfigsPage(cursor, pageSize, signal);
  return {
    items: items.map(({ name, skillUri, toUri }) => ({
      compileName: name,
      skillUri: skillUri || undefined,
      toUri,
    })),
    nextCursor,
  };
}

export async function readConfiguration(name: string, signal?: AbortSignal): Promise<CompileConfigRecord> {
  try {
    return normalizeCompileConfig(
      await proxyGetResult(ApiPaths.compileConfig, { compile_name: name }, signal),
    );
  } catch (error) {
    const isMissing =
      error instanceof CompileRequestError &&
      (error.status === 404 || NOT_FOUND_CODES.includes(error.code ?? ''));
    throw isMissing ? new CompileConfigNotFoundError(error.message) : error;
  }
}

export async function updateConfiguration(input: CompileConfigUpdateInput): Promise<CompileConfigRecord> {
  const saved = await proxyPostResult(ApiPaths.compileConfigUpdate, {
    body: {
      // The server replaces all arguments, so the ones that the form doesn't show go back too.
      args: { ...input.additionalArgs, model_name: input.modelName || undefined },
      auto_update: input.autoUpdate,
      compile_name: input.compileName,
      from: input.sources,
      instruction: input.instruction ?? '',
      skill: input.skillUri,
      to: input.toUri,
      update_schedule: input.schedule ?? null,
    },
  });
  if (!isPlainObject(saved)) throw new Error('保存结果未确认，请刷新查看');
  return normalizeCompileConfig(saved);
}

/** Reads the configuration first, because the server takes only a whole one. */
export async function setCompilationAutoUpdate(
  name: string,
  autoUpdate: boolean,
): Promise<CompileConfigRecord> {
  const config = await readConfiguration(name);
  if (config.autoUpdate === autoUpdate) return config;
  if (autoUpdate && !config.schedule) throw new Error('当前任务没有可恢复的定时周期配置');
  return updateConfiguration({ ...config, autoUpdate });
}

async function readConfigsPage(cursor: string | undefined, limit: number, signal?: AbortSignal) {
  const result = await proxyGetResult(ApiPaths.compileConfigs, { cursor, limit }, signal);
  const page = requireRecord(result, 'compile tasks');
  return {
    items: requireList(page.configs, 'compile tasks').map(normalizeCompilationListItem),
    nextCursor: filledText(page.next_cursor),
  };
}
