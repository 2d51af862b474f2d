import { recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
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

/** A page of every configuration that writes into a directory, with the entries as they came. */
export interface CompileRegistryPage {
  entries: unknown[];
  /** False for older servers, whose configurations have no names. */
  named: boolean;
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

export async function readCompileRegistry(
  client: KxClient,
  page: { cursor?: string; limit: number },
  options?: RequestOptions,
): Promise<CompileRegistryPage> {
  const { configs, targets, next_cursor } = recordOrEmpty(
    await get(client, ApiPaths.compileConfigs, page, options),
  );
  const entries = configs ?? targets;
  if (!Array.isArray(entries)) throw new Error('Invalid Compile target registry');
  return { entries, named: Array.isArray(configs), nextCursor: textOrNothing(next_cursor) || undefined };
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

/** Reads from an older server, which knows a configuration by its target. Its record has no name. */
export async function readUnnamedConfig(
  client: KxClient,
  toUri: string,
  options?: RequestOptions,
): Promise<CompileConfigRecord> {
  const stored = await get(client, ApiPaths.compileConfig, { to: toUri }, options);
  return { ...parseCompileConfig(stored), compileName: '' };
}

/** Replaces the whole configuration, and returns it as the server has stored it. */
export async function updateCompileConfig(
  client: KxClient,
  input: CompileConfigUpdateInput,
  options?: RequestOptions,
): Promise<CompileConfigRecord> {
  const { compileName } = input;
  // The server replaces all arguments, so the ones that no form shows go back too.
  const args = { ...input.additionalArgs, model_name: input.modelName || undefined };
  const body = {
    ...(compileName && { args, compile_name: compileName }),
    auto_update: input.autoUpdate,
    from: input.sources,
    instruction: input.instruction,
    skill: input.skillUri,
    to: input.toUri,
    update_schedule: input.schedule ?? null,
  };
  const saved = await post(client, ApiPaths.compileConfigUpdate, body, options);
  // An older server, which has no names, may confirm a save without the configuration.
  return parseCompileConfig(compileName ? saved : { ...body, ...recordOrEmpty(saved) });
}
