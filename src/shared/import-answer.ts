import { fieldsOf, textField } from './untyped-input';

/** What the server says about an import that it has accepted. */
export interface ImportAnswer {
  /** Where the resource will be. The server may create it later, in the task. */
  rootUri?: string;
  status?: string;
  /** The task that finishes the import. Without one, it is finished. */
  taskId?: string;
}

/**
 * Reads the result of an import request. Returns undefined unless the server confirms the import: it may report
 * a failure in its status alone, and an answer that names nothing is no confirmation.
 */
export function readImportAnswer(result: unknown): ImportAnswer | undefined {
  const textOf = (name: string) => textField(fieldsOf(result), name)?.trim() || undefined;
  const answer = { rootUri: textOf('root_uri'), status: textOf('status'), taskId: textOf('task_id') };
  const isConfirmed = answer.taskId || (answer.status ? answer.status !== 'error' : answer.rootUri);
  return isConfirmed ? answer : undefined;
}
