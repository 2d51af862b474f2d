/*
 * Adds files to a list, runs their uploads and writes each result back into the list. A file
 * passes the limit, type and host checks, becomes a record, and is started by a timer or by a call
 * to `start`. Each start makes a new attempt, and callbacks take effect only while their attempt
 * is the current one. Every change goes through `commit`, which stores the new list before telling
 * the host.
 */
import { randomHex } from '@ui-base/text/hex';
import {
  isConvertibleImageFile,
  revokeBlobUrl,
  toDisplayableImageUrl,
} from '../media/conversion/displayable-image';
import { matchesAccept } from '../media/matches-accept';
import type { InsertOptions, UploadFileInput, UploadFileRecord, UploadOptions } from './upload-types';

/** One run of a record's upload. Callbacks of a run that was aborted or restarted are ignored. */
interface Attempt {
  /**
   * Filled in once `customRequest` returns, so it is still missing while that call runs.
   */
  handle?: { abort?(): void };
}

export function normalizeRecords(records: UploadFileInput[] = []): UploadFileRecord[] {
  return records.map((record) => ({
    ...record,
    uid: record.uid ?? createUid(),
    status: record.status ?? 'init',
  }));
}

/** Keeps the list of attachments in step with their uploads. The host's `customRequest` moves the bytes. */
export class Uploader {
  options: UploadOptions = {};
  /** The latest list. It changes at once, so that several changes within one event build on each other. */
  fileList: UploadFileRecord[] = [];
  /**
   * The current attempt of each record, by uid. An entry is dropped when its run succeeds, fails
   * or is stopped.
   */
  readonly #attempts = new Map<string, Attempt>();
  /** The object URLs made here, by uid. Only a removal releases one, so a sent or queued record keeps it. */
  readonly #ownUrls = new Map<string, string>();

  /**
   * Files are handled one after another, so they keep their order even if `beforeUpload` is slow
   * for some. A file over the limit ends the whole batch, while one of the wrong type or refused
   * by the host is merely skipped.
   */
  async uploadFiles(allFiles: File[], { beforeInsertUid, replaceUid }: InsertOptions = {}): Promise<void> {
    const acceptedFiles: File[] = [];
    let replaced = this.#find(replaceUid);
    for (const chosen of allFiles) {
      if (this.#refuseOverLimit(chosen, replaced)) return;
      if (!matchesAccept(chosen, this.options.accept)) continue;
      const verdict = await this.options.beforeUpload?.(chosen, {
        allFiles,
        acceptedFiles,
        fileList: this.fileList,
      });
      if (verdict === false) continue;

      // Remove the old attachment only after its replacement has passed every check.
      if (replaced) await this.remove(replaced);
      // Only the first accepted file takes the old record's place. Later files of the batch are
      // plain additions and count in full against the limit.
      replaced = undefined;
      // The list may have grown during the wait, or the removal may have been vetoed.
      if (this.#refuseOverLimit(chosen)) return;
      const file = verdict instanceof File ? verdict : chosen;
      acceptedFiles.push(file);
      this.#add(file, beforeInsertUid);
    }
  }

  start({ uid }: UploadFileRecord): void {
    // Records from the host without an `originFile` have nothing to send, so starting them does
    // nothing.
    const file = this.#find(uid)?.originFile;
    if (!file) return;
    // A restart aborts the earlier request first, so two runs never compete for one record.
    this.#stopRequest(uid);
    const attempt: Attempt = {};
    this.#attempts.set(uid, attempt);
    // Attempts are compared by identity, since a retry has the same uid. The second test covers
    // records that a `commit` dropped while their request was running.
    const isCurrent = () => this.#attempts.get(uid) === attempt && this.#find(uid) !== undefined;
    this.#update(uid, { status: 'uploading', percent: 0 });

    const onError = (response?: unknown) => {
      if (!isCurrent()) return;
      this.#attempts.delete(uid);
      const record = this.#update(uid, { status: 'error', ...(response !== undefined && { response }) });
      this.options.onError?.(record, { response, fileList: this.fileList });
    };
    try {
      attempt.handle = this.options.customRequest?.({
        file,
        onProgress: (percent, e) => {
          if (!isCurrent()) return;
          const record = this.#update(uid, { status: 'uploading', percent });
          this.options.onProgress?.(record, { percent, e, fileList: this.fileList });
        },
        onSuccess: (response) => void this.#succeed(uid, file, response, isCurrent),
        onError,
      });
    } catch (error) {
      // A `customRequest` that throws ends like one that reports failure, with the error as its
      // response.
      onError(error);
    }
  }

  abort({ uid }: UploadFileRecord): void {
    // Without a handle there is nothing to abort, so the status stays as it is.
    if (!this.#attempts.get(uid)?.handle) return;
    this.#stopRequest(uid);
    if (this.#find(uid)) this.#update(uid, { status: 'error' });
  }

  forgetRequest({ uid }: UploadFileRecord): void {
    // The attempt itself stays in the map, so its callbacks still update the record. Only the
    // means to abort it is gone.
    delete this.#attempts.get(uid)?.handle;
  }

  async remove(record: UploadFileRecord): Promise<void> {
    const { onRemove } = this.options;
    // Any falsy answer is a veto, including the undefined of a handler that returns nothing.
    if (onRemove && !(await onRemove(record, { fileList: this.fileList }))) return;
    this.#stopRequest(record.uid);
    this.#releaseUrl(record.uid);
    this.commit(this.fileList.filter(({ uid }) => uid !== record.uid));
  }

  commit(fileList: UploadFileRecord[]): void {
    this.fileList = fileList;
    this.options.onChange?.(fileList);
  }

  #refuseOverLimit(file: File, replaced?: UploadFileRecord): boolean {
    const { limit, onExceedLimit } = this.options;
    // A missing limit and a limit of 0 both mean no limit.
    if (!limit || this.fileList.length - (replaced ? 1 : 0) < limit) return false;
    onExceedLimit?.(file, this.fileList);
    return true;
  }

  #add(file: File, beforeUid: string | undefined): void {
    const url = URL.createObjectURL(file);
    const record: UploadFileRecord = {
      uid: createUid(),
      name: file.name,
      type: file.type,
      url,
      status: 'init',
      percent: 0,
      originFile: file,
    };
    this.#ownUrls.set(record.uid, url);
    // An unknown or missing `beforeUid` gives -1, and the record goes to the end.
    const index = this.fileList.findIndex(({ uid }) => uid === beforeUid);
    this.commit(this.fileList.toSpliced(index < 0 ? this.fileList.length : index, 0, record));
    // The timer lets the list show the record before its upload starts.
    if (this.options.autoUpload ?? true) setTimeout(() => this.start(record));
  }

  async #succeed(uid: string, file: File, response: unknown, isCurrent: () => boolean): Promise<void> {
    if (!isCurrent()) return;
    const changes: Partial<UploadFileRecord> = {
      status: 'done',
      percent: 100,
      ...(response !== undefined && { response }),
    };
    if ((this.options.autoConvert ?? true) && isConvertibleImageFile(file)) {
      // The attempt stays registered during the conversion, so an abort or removal can still
      // overtake it. In that case the fresh URL is released at once, because no record will ever
      // hold it.
      changes.url = await toDisplayableImageUrl(file);
      if (!isCurrent()) return revokeBlobUrl(changes.url);
      // The old URL is released before the new one takes its entry in the map, or it could no
      // longer be found.
      this.#releaseUrl(uid);
      this.#ownUrls.set(uid, changes.url);
    }
    this.#attempts.delete(uid);
    const record = { ...this.#find(uid)!, ...changes };
    // The host sees the record as done before it is stored, so the list passed along still holds
    // the earlier version.
    this.#update(uid, this.options.onSuccess?.(record, { response, fileList: this.fileList }) ?? record);
  }

  #stopRequest(uid: string): void {
    const handle = this.#attempts.get(uid)?.handle;
    // The entry goes before the abort call, so an error callback fired by the abort itself is
    // already ignored.
    this.#attempts.delete(uid);
    handle?.abort?.();
  }

  #releaseUrl(uid: string): void {
    revokeBlobUrl(this.#ownUrls.get(uid) ?? '');
    this.#ownUrls.delete(uid);
  }

  #find(uid: string | undefined): UploadFileRecord | undefined {
    return this.fileList.find((record) => record.uid === uid);
  }

  #update(uid: string, changes: Partial<UploadFileRecord>): UploadFileRecord {
    const updated = { uid, ...this.#find(uid), ...changes };
    this.commit(this.fileList.map((record) => (record.uid === uid ? updated : record)));
    return updated;
  }
}

function createUid(): string {
  return randomHex(16);
}
