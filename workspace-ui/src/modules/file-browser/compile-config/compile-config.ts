/*
 * Reads and writes one compile configuration through the client, and turns the untyped answer into
 * a typed record. Reading narrows the fields one by one: a missing target is fatal, while most
 * other malformed values fall back to an empty, null or false one. Saving posts the fields
 * together and not as a difference, so a caller has to start from a complete configuration.
 */
import { textsIn } from '@shared/untyped-input';
import { isPlainObject, recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';

interface CompileSchedule {
  frequency: 'daily' | 'weekly';
  /** Beijing time. */
  hour: number;
  minute: number;
  /** 1 is Monday. Only for weekly schedules, which default to it. */
  weekday?: number;
}

/** A job that reads source directories, runs a skill on them and writes a target directory. */
export interface CompileConfig {
  /** Absent on older servers, which address a configuration by its target. */
  compile_name?: string;
  /** Sent back as it was read. */
  args?: unknown;
  to: string;
  from: string[];
  skill: string;
  instruction: string | null;
  auto_update: boolean;
  update_schedule: CompileSchedule | null;
  owner_user_id?: string | null;
}

export type CompileField = 'from' | 'skill' | 'instruction' | 'update_schedule';

export async function readCompileConfig(
  client: KxClient,
  targetUri: string,
  options?: RequestOptions,
  compileName?: string,
): Promise<CompileConfig> {
  // The name wins: the target is sent only when the name is absent or empty.
  const query = compileName ? { compile_name: compileName } : { to: targetUri };
  const stored = recordOrEmpty(
    await client.request({ method: 'GET', path: ApiPaths.compileConfig, query, options }),
  );
  // The target has no usable fallback, because a save sends it back, so the read fails here.
  if (typeof stored.to !== 'string') throw new Error('Invalid Compile configuration');
  return {
    compile_name: compileName,
    args: stored.args,
    to: stored.to,
    from: textsIn(stored.from),
    skill: textOrNothing(stored.skill) ?? '',
    instruction: textOrNothing(stored.instruction) ?? null,
    auto_update: stored.auto_update === true,
    update_schedule: parseSchedule(stored.update_schedule),
    owner_user_id: textOrNothing(stored.owner_user_id),
  };
}

/** Saves the whole configuration. */
export async function updateCompileConfig(
  client: KxClient,
  options: RequestOptions,
  config: CompileConfig,
): Promise<void> {
  const { compile_name, args, to, from, skill, instruction, auto_update, update_schedule } = config;
  // Without a name, `args` stays out of the body together with the name, even if it was read. The
  // owner isn't sent in either case.
  const named = compile_name ? { compile_name, args } : {};
  const body = { ...named, to, from, skill, instruction, auto_update, update_schedule };
  await client.request({ method: 'POST', path: ApiPaths.compileConfigUpdate, body, options });
}

/**
 * Every frequency except 'daily' is read as weekly. For example, { frequency: 'weekly', hour: '9',
 * minute: 30 } becomes hour 9, minute 30 and weekday 1.
 */
function parseSchedule(stored: unknown): CompileSchedule | null {
  if (!isPlainObject(stored)) return null;
  const time = { hour: Number(stored.hour), minute: Number(stored.minute) };
  if (stored.frequency === 'daily') return { frequency: 'daily', ...time };
  return { frequency: 'weekly', ...time, weekday: Number(stored.weekday ?? 1) };
}
