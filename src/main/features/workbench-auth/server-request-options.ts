/** Pins a request to one target. The request is refused if the active target has changed. */
export interface ServerRequestOptions {
  targetKey?: string;
  signal?: AbortSignal;
}

/** Thrown instead of sending a request when the connection has changed since the operation began. */
export class TargetChangedError extends Error {
  override readonly name = 'TargetChangedError';

  constructor() {
    super('连接已切换，本次操作已停止，未写入其他账号');
  }
}

/** `targetKey` must come from the same record as the URL and credentials that the request will use. */
export function requireTarget(expected: string | undefined, targetKey: string): void {
  if (expected !== undefined && expected !== targetKey) throw new TargetChangedError();
}
