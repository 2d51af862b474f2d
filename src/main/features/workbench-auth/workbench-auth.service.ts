import { Injectable } from '@nestjs/common';
import type { AgentConnectContext, SyncTarget } from '@shared/connections';
import type {
  AddResourceRequest,
  AddResourceResult,
  ImportTaskStatus,
  TempUploadResult,
} from '@shared/data-plane';
import type { ProxyFetchRequest, ProxyFetchResponse } from '@shared/proxy';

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

/** Sends requests to the active server with the rights of the active connection. */
@Injectable()
export class WorkbenchAuthService {
  async getActiveSyncTarget(): Promise<SyncTarget> {
    return { connected: false, mode: 'none', targetKey: '' };
  }

  /** Raises what the transport raises; an HTTP error status is an answer. */
  async proxyFetch(
    _request: ProxyFetchRequest,
    _options?: ServerRequestOptions,
  ): Promise<ProxyFetchResponse> {
    throw new Error('请先登录或连接 Quorindale 服务');
  }

  /** The key that coding agents are to use, in clear. */
  async resolveCurrentApiKeyForAgent(): Promise<AgentConnectContext | null> {
    return null;
  }

  async uploadTempBuffer(
    _fileName: string,
    _bytes: Uint8Array,
    _mimeType?: string,
    _options?: ServerRequestOptions,
  ): Promise<TempUploadResult> {
    return { ok: false, error: 'not ready' };
  }

  async addResource(
    _request: AddResourceRequest,
    _options?: ServerRequestOptions,
  ): Promise<AddResourceResult> {
    return { ok: false, error: 'not ready' };
  }

  async getTaskStatus(_taskId: string, _options?: ServerRequestOptions): Promise<ImportTaskStatus> {
    return { ok: false, state: 'failed', detail: 'not ready' };
  }
}
