import './import-item-list.css';
import { FileIcon, FolderIcon } from '@renderer/components/icons/line-icons';
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { useObservable } from '@ui-base/state/use-observable';
import { Button, Progress } from 'antd';
import { DialogButtons, DialogFields, FieldGroup } from '../import-frame';
import type { ImportItemStatus, ImportRun } from './import-run';

interface ImportRunViewProps {
  run: ImportRun;
  language: InterfaceLanguage;
  onClose(): void;
  /** Starts another import beside this one. */
  onStartAnother(): void;
}

const STATUS_TEXTS: Record<ImportItemStatus, [chinese: string, english: string]> = {
  waiting: ['等待中', 'Waiting'],
  leftOut: ['保留已有的', 'Kept existing'],
  sent: ['发送中', 'Sending'],
  processing: ['解析与索引中', 'Parsing & indexing'],
  done: ['已完成', 'Done'],
  failed: ['失败', 'Failed'],
};

/** Shows how far each item of a run has got. The run doesn't need this view. */
export function ImportRunView({ run, language, onClose, onStartAnother }: ImportRunViewProps) {
  const text = textIn(language);
  const { items: states } = useObservable(run);
  const settled = states.filter(({ status }) => ['leftOut', 'done', 'failed'].includes(status)).length;
  const label = text(`正在导入到 ${run.target}`, `Importing to ${run.target}`);

  return (
    <>
      <DialogFields>
        <FieldGroup
          label={
            <span className="kx-import__line" title={run.target}>
              {label}
            </span>
          }
          actions={<span role="status" className="kx-upload__count">{`${settled}/${states.length}`}</span>}
        >
          <Progress
            aria-label={label}
            percent={Math.round((settled / states.length) * 100)}
            size={{ height: 4 }}
            showInfo={false}
          />
          <ul className="kx-upload__list">
            {states.map(({ item, status, reason }) => {
              const Icon = item.isFolder ? FolderIcon : FileIcon;
              const shown = reason ?? text(...STATUS_TEXTS[status]);
              return (
                <li key={item.id} data-status={status}>
                  {status === 'sent' ? <LoadingIcon /> : <Icon size={16} />}
                  <span className="kx-import__line" title={item.name}>
                    {item.name}
                  </span>
                  <span className="kx-upload__status">
                    <span className="kx-import__line" title={shown}>
                      {shown}
                    </span>
                  </span>
                </li>
              );
            })}
          </ul>
        </FieldGroup>
        <p className="kx-import__hint">
          {text(
            '可以关闭此窗口，导入会继续，结束时会有提示。',
            'You can close this window. The import goes on and reports its end.',
          )}
        </p>
      </DialogFields>
      <DialogButtons>
        <Button type="text" onClick={onStartAnother}>
          {text('导入其他内容', 'Import More')}
        </Button>
        <Button onClick={onClose}>{text('关闭', 'Close')}</Button>
      </DialogButtons>
    </>
  );
}
