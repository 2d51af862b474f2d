import { thrownMessage } from '@shared/thrown-values';
import { isInvalidResponse, isKxClientError, isUnconfirmed } from '@workspace-ui/client/kx-client-error';
import type { ConsoleCommandRecord } from '@workspace-ui/components/command-console/command-record';
import type { DispatchResult } from '../dispatch/dispatch-command';
import { CommandError, type CommandMessage } from '../grammar/command-error';

/** A record as the store keeps it: in a form that can be shown in either language. */
export interface StoredRecord
  extends ConsoleCommandRecord,
    Pick<DispatchResult, 'telemetry' | 'resultNotice' | 'omission'> {
  /** The tracker's keys of the tasks that the command started. */
  taskKeys?: readonly string[];
  localMessage?: CommandMessage;
}

export type RecordOutcome = Omit<StoredRecord, 'id' | 'command'>;

export function errorResult(reason: unknown): RecordOutcome {
  const error = explain(reason);
  const message = thrownMessage(error);
  const text = !message.trim() && isKxClientError(error) ? error.code : message;
  return {
    status: 'error',
    content: { variant: 'text', text },
    localMessage: error instanceof CommandError ? error : undefined,
  };
}

function explain(error: unknown): unknown {
  if (isUnconfirmed(error)) return new CommandError('unanswered', thrownMessage(error));
  return isInvalidResponse(error) ? new CommandError('unexpectedResponse') : error;
}

export const cancelledResult = (): RecordOutcome => errorResult(new CommandError('cancelled'));
