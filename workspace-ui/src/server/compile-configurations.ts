import { ApiPaths } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import type { CompilationListItem, CompileConfigRecord, CompileConfigUpdateInput } from './compile-records';
import { parseCompileConfig, parseListedConfig } from './parse-compile-records';
import { get, post } from './requests';
import { filledText, requireList, requireRecord } from './response-fields';

export interface CompileConfigsPage {
  items: CompilationListItem[];
  /** Absent on the last page. */
  nextCursor?: string;
}

export async function listCompileConfigs(
  client: KxClient,
  page: { cursor?: string; limit: number },
  options?: RequestOptions,
): Promise<CompileConfigsPage> {
  const { configs, next_cursor } = requireRecord(
    await get(client, ApiPaths.compileConfigs, page, options),
    'compile tasks',
  );
  return {
    items: requireList(configs, 'compile tasks').map(parseListedConfig),
    nextCursor: filledText(next_cursor),
  };
}

export async function readCompileConfig(
  client: KxClient,
  compileName: string,
  options?: RequestOptions,
): Promise<CompileConfigRecord> {
  return parseCompileConfig(
    await get(client, ApiPaths.compileConfig, { compile_name: compileName }, options),
  );
}

/** Replaces the whole configuration, and returns it as the server has stored it. */
export async function updateCompileConfig(
  client: KxClient,
  input: CompileConfigUpdateInput,
  options?: RequestOptions,
): Promise<CompileConfigRecord> {
  const body = {
    // The server replaces all arguments, so the ones that no form shows go back too.
    args: { ...input.additionalArgs, model_name: input.modelName || undefined },
    auto_update: input.autoUpdate,
    compile_name: input.compileName,
    from: input.sources,
    instruction: input.instruction ?? '',
    skill: input.skillUri,
    to: input.toUri,
    update_schedule: input.schedule ?? null,
  };
  return parseCompileConfig(await post(client, ApiPaths.compileConfigUpdate, body, options));
}
