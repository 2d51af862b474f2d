import { useLayoutEffect, useMemo, useState } from 'react';
import type { UploadFileInput, UploadFileRecord, UploadOptions } from './upload-types';
import { normalizeRecords, Uploader } from './uploader';

export interface UploaderProps extends UploadOptions {
  fileList?: UploadFileInput[];
  defaultFileList?: UploadFileInput[];
}

/** Returns an uploader that works on the host's `fileList`, or on a list of its own when there is none. */
export function useUploader(props: UploaderProps) {
  const [uploader] = useState(() => new Uploader());
  const [own, setOwn] = useState(() => normalizeRecords(props.defaultFileList));
  const given = useMemo(() => props.fileList && normalizeRecords(props.fileList), [props.fileList]);
  const fileList = given ?? own;

  const onChange = (next: UploadFileRecord[]) => {
    setOwn(next);
    props.onChange?.(next);
  };
  useLayoutEffect(() => {
    uploader.options = { ...props, onChange };
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: `own` changes also when the host refuses a change
  useLayoutEffect(() => {
    uploader.fileList = fileList;
  }, [uploader, fileList, own]);
  return { uploader, fileList };
}
