import type {
  AddResourceRequest,
  AddResourceResult,
  DataPlaneDirListing,
  DataPlaneFileDetail,
  DataPlaneSearchResult,
  ImportTaskStatus,
  SkillInstallRequest,
  SkillInstallResult,
  SkillValidationResult,
  TempUploadRequest,
  TempUploadResult,
} from '@shared/data-plane';
import type { StreamSink } from '@shared/ipc-routes';
import type { ProxyFetchRequest, ProxyFetchResponse, ProxyStreamFrame } from '@shared/proxy';
import type { DataFetch } from './data-plane/data-fetch';
import { proxyDataPlaneFetch, streamDataPlaneFetch } from './data-plane/proxy';
import {
  createDataPlaneDirectory,
  listDataPlaneDir,
  readDataPlaneFile,
  searchDataPlaneContext,
} from './data-plane/server-files';
import {
  addDataPlaneResource,
  getDataPlaneTaskStatus,
  uploadTempBufferToDataPlane,
} from './data-plane/server-imports';
import { installDataPlaneSkill, validateDataPlaneSkill } from './data-plane/server-skills';
import type { ServerRequestOptions } from './server-request-options';

/** What can be asked of the active server. Only the two proxies raise, the others answer with an error. */
export abstract class ServerOperations {
  protected abstract dataFetch(options?: ServerRequestOptions): DataFetch;

  /** Raises what the transport raises; an HTTP error status is an answer. */
  proxyFetch(request: ProxyFetchRequest, options?: ServerRequestOptions): Promise<ProxyFetchResponse> {
    return proxyDataPlaneFetch(this.dataFetch(options), request);
  }

  /** The same, but the page gets a large file while it arrives. */
  proxyFetchForPage(request: ProxyFetchRequest): Promise<ProxyFetchResponse> {
    return proxyDataPlaneFetch(this.dataFetch(), request, { streamsFiles: true });
  }

  proxyFetchStream(request: ProxyFetchRequest, sink: StreamSink<ProxyStreamFrame>): () => void {
    return streamDataPlaneFetch(this.dataFetch(), request, sink);
  }

  listDir(uri?: string): Promise<DataPlaneDirListing> {
    return listDataPlaneDir(this.dataFetch(), uri);
  }

  readFile(uri: string): Promise<DataPlaneFileDetail> {
    return readDataPlaneFile(this.dataFetch(), uri);
  }

  searchContext(query: string): Promise<DataPlaneSearchResult> {
    return searchDataPlaneContext(this.dataFetch(), query);
  }

  createDirectory(uri: string, options?: ServerRequestOptions): Promise<{ ok: boolean; error?: string }> {
    return createDataPlaneDirectory(this.dataFetch(options), uri);
  }

  uploadTempBuffer(
    fileName: string,
    bytes: Uint8Array,
    mimeType?: string,
    options?: ServerRequestOptions,
  ): Promise<TempUploadResult> {
    return uploadTempBufferToDataPlane(this.dataFetch(options), fileName, bytes, mimeType);
  }

  uploadTempBase64({ contentBase64, fileName, mimeType }: TempUploadRequest): Promise<TempUploadResult> {
    return this.uploadTempBuffer(fileName, Buffer.from(contentBase64, 'base64'), mimeType);
  }

  addResource(request: AddResourceRequest, options?: ServerRequestOptions): Promise<AddResourceResult> {
    return addDataPlaneResource(this.dataFetch(options), request);
  }

  getTaskStatus(taskId: string, options?: ServerRequestOptions): Promise<ImportTaskStatus> {
    return getDataPlaneTaskStatus(this.dataFetch(options), taskId);
  }

  validateSkill(data: string): Promise<SkillValidationResult> {
    return validateDataPlaneSkill(this.dataFetch(), data);
  }

  installSkill(request: SkillInstallRequest, options?: ServerRequestOptions): Promise<SkillInstallResult> {
    return installDataPlaneSkill(this.dataFetch(options), request);
  }
}
