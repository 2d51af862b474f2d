/** For work that belongs to one target: a request that would reach another one is refused. */
export interface ServerRequestOptions {
  targetKey?: string;
  signal?: AbortSignal;
}

/** Raised instead of sending when the connection is no longer the one that the work began with. */
export class TargetChangedError extends Error {
  override readonly name = 'TargetChangedError';

  constructor() {
    super('连接已切换，本次操作已停止，未写入其他账号');
  }
}

/** `targetKey` is that of the very record whose address and rights the request will use. */
export function requireTarget(expected: string | undefined, targetKey: string): void {
  if (expected !== undefined && expected !== targetKey) throw new TargetChangedError();
}
