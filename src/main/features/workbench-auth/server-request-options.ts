import { textFor } from '@desktop-kit/services/interface-language';
import { NotSentError } from '@desktop-kit/services/network-failure';

/** Pins a request to one target. The request is refused if the active target has changed. */
export interface ServerRequestOptions {
  targetKey?: string;
  signal?: AbortSignal;
}

/** Thrown instead of sending a request when the connection has changed since the operation began. */
export class TargetChangedError extends NotSentError {
  override readonly name = 'TargetChangedError';

  constructor() {
    super(
      textFor(
        '连接已切换，本次操作已停止，未写入其他账号',
        'The connection was switched. The operation was stopped, and nothing was written to another account.',
      ),
    );
  }
}

/** `targetKey` must come from the same record as the URL and credentials that the request will use. */
export function requireTarget(expected: string | undefined, targetKey: string): void {
  if (expected !== undefined && expected !== targetKey) throw new TargetChangedError();
}
