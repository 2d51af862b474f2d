import { isSystemScopeUri, ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { isMissingResourceError } from '@workspace-ui/client/kx-client-error';
import {
  isSkillFileUri,
  type TargetProblem,
} from '@workspace-ui/components/context-picker/compile/compile-uri-rules';
import {
  isAccessRefusal,
  type StatRecord,
  statHalvetUri,
} from '@workspace-ui/components/context-picker/compile/directory-checks';

/** Each code is also the key of its text in `compileCardLabels`. */
export type CheckCode =
  | TargetProblem
  | 'required'
  | 'nameInvalid'
  | 'uriInvalid'
  | 'sourceCheckFailed'
  | 'skillCheckFailed'
  | 'targetOverlap'
  | 'targetNotDirectory'
  | 'targetCheckFailed';

export type TargetCheck = { uri: string; error?: never } | { error: CheckCode };

/** Where the checks ask. Once the options' signal has aborted, a check rejects instead of reporting a result. */
export interface CheckServer {
  client: KxClient;
  options: RequestOptions;
}

const UNUSABLE_ACCESS = ['denied', 'container'];
const UNWRITABLE_ACCESS = [...UNUSABLE_ACCESS, 'read', 'read-only'];

/** Returns the server's spelling of a directory that can be compiled, else nothing. */
export async function resolveSource(server: CheckServer, uri: string): Promise<string | undefined> {
  const record = await statUsable(server, uri);
  return record?.isDirectory && !isSystemScopeUri(record.uri) ? record.uri : undefined;
}

/** Returns the server's spelling of a readable skill directory or `SKILL.md` file, else nothing. */
export async function resolveSkill(server: CheckServer, uri: string): Promise<string | undefined> {
  const record = await statUsable(server, uri);
  return record && record.isDirectory !== isSkillFileUri(uri) ? record.uri : undefined;
}

/** Checks the nearest existing ancestor of a normalised target, and returns the target in the server's spelling. */
export async function checkCompileTarget(
  { client, options }: CheckServer,
  target: string,
): Promise<TargetCheck> {
  for (let uri = target; uri.length > ROOT_URI.length; uri = uri.slice(0, uri.lastIndexOf('/'))) {
    if (isSystemScopeUri(uri)) return { error: 'targetReadOnly' };
    try {
      return judgeAncestor(await statHalvetUri(client, uri, options), target.slice(uri.length));
    } catch (error) {
      options.signal?.throwIfAborted();
      if (isAccessRefusal(error)) return { error: 'targetReadOnly' };
      if (!isMissingResourceError(error)) break;
    }
  }
  return { error: 'targetCheckFailed' };
}

async function statUsable({ client, options }: CheckServer, uri: string): Promise<StatRecord | undefined> {
  const record = await statHalvetUri(client, uri, options).catch(() => undefined);
  options.signal?.throwIfAborted();
  return record && !UNUSABLE_ACCESS.includes(record.access) ? record : undefined;
}

function judgeAncestor(record: StatRecord | undefined, missingLevels: string): TargetCheck {
  if (!record) return { error: 'targetCheckFailed' };
  if (isSystemScopeUri(record.uri)) return { error: 'targetReadOnly' };
  if (!record.isDirectory) return { error: 'targetNotDirectory' };
  return UNWRITABLE_ACCESS.includes(record.access)
    ? { error: 'targetReadOnly' }
    : { uri: record.uri + missingLevels };
}
