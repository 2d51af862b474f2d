import { Progress } from 'antd';
import type { LocalUploadProgress } from './run-local-upload';

export function UploadProgressBox({ progress }: { progress: LocalUploadProgress }) {
  const { currentName, done, total, failures } = progress;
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
