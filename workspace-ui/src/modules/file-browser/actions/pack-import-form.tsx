/*
 * Takes one pack file from the user, checks it in the browser, and then either hands it to the
 * parent or uploads and imports it into the directory. `choose` fills the `file` state only after
 * both the name and the content have passed, and `submit` works from that state alone. One
 * workflow action carries the upload and supplies the pending flag, the error and the success
 * line; choosing again resets it first.
 */
import './pack-import-form.css';
import { Button } from '@ui-base/controls/primitives/button';
import { hasZipMagic, isPackFileName } from '@ui-base/resource-uri/pack-file';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { withLocalFeedback } from '@workspace-ui/client/scoped/failure-reporting';
import { useWorkflowAction } from '@workspace-ui/components/workflow/use-workflow-action';
import { WorkflowErrorNotice } from '@workspace-ui/components/workflow/workflow-views';
import { CheckIcon, DocumentIcon, UploadIcon } from '@workspace-ui/icons/interface-icons';
import { useMessageNotices } from '@workspace-ui/notices/use-message-notices';
import { type FormEvent, useId, useRef, useState } from 'react';
import type { WorkflowTexts } from '../texts/workflow-texts';
import { uploadAndImportPack } from './resource-transfers';

export interface PackImportFormProps {
  /** The directory to import into. */
  uri: string;
  canWrite: boolean;
  text: WorkflowTexts;
  requestOptions?: RequestOptions;
  onUpdated?(): void;
  onClose?(): void;
  /**
   * When given, this takes the file in place of the upload. `submit` calls it and returns, so the
   * workflow action does not run and `onUpdated` is not called from here.
   */
  onSelectPackFile?(file: File): void;
  /**
   * Counts as busy just like a running import, which keeps the file input disabled and makes
   * `submit` return early.
   */
  packConfirmationPending?: boolean;
}

export function PackImportForm(props: PackImportFormProps) {
  const { uri, canWrite, text, requestOptions, onUpdated, onClose, onSelectPackFile } = props;
  const id = useId();
  const [file, setFile] = useState<File>();
  const [showToast, toasts, closeToasts] = useMessageNotices();
  const action = useWorkflowAction(uri, requestOptions);
  const closeButton = useRef<HTMLButtonElement>(null);
  const isBusy = action.pending || props.packConfirmationPending === true;

  const choose = async (input: HTMLInputElement) => {
    const chosen = input.files?.[0];
    // The old file goes before the check below awaits. Otherwise a submit during the check would
    // still send the previous choice.
    setFile(undefined);
    closeToasts();
    action.reset();
    if (!chosen) return;
    // The name is tested first, so the content of a wrongly named file is not read. A failed read
    // counts as an invalid file.
    const isValid = isPackFileName(chosen.name) && (await hasZipMagic(chosen).catch(() => false));
    // The check takes time, and by now the form may be gone or the choice changed. If A is chosen
    // and then B, the late result for A is dropped and only B's counts.
    if (!input.isConnected || input.files?.[0] !== chosen) return;
    if (isValid) {
      setFile(chosen);
    } else {
      // Emptying the input lets the user choose the same file again, since a browser reports a
      // change only when the selection differs.
      input.value = '';
      showToast('error', { content: text.importInvalidFormat, closable: true });
    }
  };

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!canWrite || !file || isBusy) return;
    if (onSelectPackFile) return onSelectPackFile(file);
    void action.run((client, options) => uploadAndImportPack(withLocalFeedback(client), uri, file, options), {
      analyticsName: 'file_browser_pack_import',
      endNotice: {
        action: text.importSubmit,
        done: text.imported,
        failed: text.failureTitle(text.importSubmit),
      },
      onSuccess: () => {
        // The import button is about to be disabled, which would drop the focus.
        closeButton.current?.focus();
        onUpdated?.();
      },
    });
  };

  return (
    <form className="kx-pack-import" onSubmit={submit}>
      <p id={`${id}-hint`} className="kx-pack-import__hint">
        {text.importHint}
      </p>
      <div className="kx-pack-import__upload">
        <input
          id={id}
          type="file"
          name="file"
          accept=".kxpack"
          required
          aria-label={text.importFile}
          aria-describedby={`${id}-hint`}
          disabled={!canWrite || isBusy}
          onChange={(event) => void choose(event.currentTarget)}
        />
        <label htmlFor={id}>
          {file ? <DocumentIcon width={20} height={20} /> : <UploadIcon width={20} height={20} />}
          <strong>{file ? file.name : text.importDrop}</strong>
          <small>{file ? `${file.size.toLocaleString()} B` : text.importFormat}</small>
          {file && <span className="kx-pack-import__choose">{text.importChoose}</span>}
        </label>
      </div>
      {toasts}
      <WorkflowErrorNotice error={action.error} title={text.failureTitle(text.importSubmit)} />
      <div className="kx-file-browser-workflow__actions">
        {action.succeeded && (
          <p className="kx-file-browser-workflow__success" role="status">
            <CheckIcon width={14} height={14} />
            {text.imported}
          </p>
        )}
        <Button ref={closeButton} variant="text" onClick={onClose}>
          {isBusy ? text.close : text.cancel}
        </Button>
        <Button
          type="submit"
          variant="primary"
          loading={isBusy}
          disabled={!canWrite || !file || action.succeeded}
        >
          {text.importSubmit}
        </Button>
      </div>
    </form>
  );
}
