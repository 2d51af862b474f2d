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
  const textOf = (name: string) => textField(fieldsOf(result), name)?.trim() || undefined;
  const response = { rootUri: textOf('root_uri'), status: textOf('status'), taskId: textOf('task_id') };
  const isConfirmed = response.taskId || (response.status ? response.status !== 'error' : response.rootUri);
  return isConfirmed ? response : undefined;
}
