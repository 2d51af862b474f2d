import { fieldsOf, textField } from './untyped-input';

/** The server's response to an import that it has accepted. */
export interface ImportResult {
  /** Where the resource will be. The server may create it later, in the task. */
  rootUri?: string;
  status?: string;
  /** The task that finishes the import. Without one, it is finished. */
  taskId?: string;
}

/**
 * Reads the result of an import request. Returns undefined unless the server confirms the import: it may report
 * a failure in its status alone, and a response that names nothing is no confirmation.
 */
export function readImportResult(result: unknown): ImportResult | undefined {
  const fields = fieldsOf(result);
  if (fields.error) return undefined;
  const textOf = (name: string) => textField(fields, name)?.trim() || undefined;
  const rootUri = textOf('root_uri') ?? textOf('uri');
  const response = { rootUri, status: textOf('status'), taskId: textOf('task_id') };
  const isConfirmed = response.taskId || (response.status ? response.status !== 'error' : response.rootUri);
  return isConfirmed ? response : undefined;
}

/** Reads the result of a skill request, which may name several. Returns undefined unless each one is confirmed. */
export function readSkillResult(result: unknown): ImportResult[] | undefined {
  const { installed } = fieldsOf(result);
  const named: unknown[] = Array.isArray(installed) ? installed : [result];
  const confirmed = named.flatMap((skill) => readImportResult(skill) ?? []);
  return named.length > 0 && confirmed.length === named.length ? confirmed : undefined;
}
