import { useNotices } from '@renderer/components/actions/notices';
import { textIn } from '@renderer/language/pick-text';
import { RendererTelemetry } from '@renderer/platform/telemetry/renderer-telemetry';
import { Progress } from 'antd';
import { useState } from 'react';
import { messageOf } from '../flow/message-of';
import type { ImportDialogProps } from '../import-dialog-props';
import { LocalUploadForm } from './local-upload-form';
import { type LocalUploadProgress, runLocalUpload } from './run-local-upload';
import type { LocalUploadResourceItem } from './sources/local-upload-item';

const CLOSE_DELAY_MS = 600;

/** Uploads local files and folders. A run goes on if the dialog is closed. */
export function LocalUploadDialog({ language, userId, onClose, onImported }: ImportDialogProps) {
  const text = textIn(language);
  const { toast } = useNotices();
  const [isUploading, setUploading] = useState(false);
  const [formGeneration, setFormGeneration] = useState(0);
  const [progress, setProgress] = useState<LocalUploadProgress>();

  /** Returns whether the dialog's work is done. */
  async function upload(items: LocalUploadResourceItem[], target: string): Promise<boolean> {
    const { fileUris, failedCount } = await runLocalUpload({
      items,
      target,
      language,
      onProgress: setProgress,
      onFailure: (message) => toast('error', message),
    });
    const lastUri = fileUris.at(-1);
    if (!lastUri) return false;
    RendererTelemetry.track('resource_imported', { import_kind: 'file', outcome: 'success' });
    toast(
      'success',
      text(
        `已提交 ${fileUris.length} 个资源到 ${target}`,
        `Submitted ${fileUris.length} resource(s) to ${target}`,
      ),
    );
    onImported(lastUri);
    return failedCount === 0;
  }

  async function submit(items: LocalUploadResourceItem[], target: string): Promise<void> {
    setUploading(true);
    try {
      if (await upload(items, target)) return void setTimeout(onClose, CLOSE_DELAY_MS);
    } catch (error) {
      setProgress(undefined);
      toast('error', messageOf(error) || text('导入失败，请重试', 'Import failed. Please try again.'));
    }
    setFormGeneration((generation) => generation + 1);
    setUploading(false);
  }

  return (
    <LocalUploadForm
      key={formGeneration}
      language={language}
      userId={userId}
      isSubmitting={isUploading}
      progress={progress && <ProgressBox progress={progress} />}
      onCancel={onClose}
      onSubmit={submit}
    />
  );
}

function ProgressBox({
  progress: { currentName, done, total, failures },
}: {
  progress: LocalUploadProgress;
}) {
  return (
    <div className="kx-import__box kx-upload__progress">
      <div role="status" className="kx-import__row">
        <span className="kx-import__line">{currentName}</span>
        <span>{`${done}/${total}`}</span>
      </div>
      <Progress percent={Math.round((done / total) * 100)} size={{ height: 4 }} showInfo={false} />
      {/* Toasts cover each other, so the failures stay readable here. */}
      {[...new Set(failures)].map((failure) => (
        <p key={failure} className="kx-import__hint" data-failed>
          {failure}
        </p>
      ))}
    </div>
  );
}
