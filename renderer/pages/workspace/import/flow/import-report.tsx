import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { useObservable } from '@ui-base/state/use-observable';
import { Alert } from 'antd';
import type { ImportItemState, ImportRun, ImportRunSnapshot } from './import-run';

const MAX_NAMES = 12;

const withStatus = (items: readonly ImportItemState[], wanted: ImportItemState['status']) =>
  items.filter(({ status }) => status === wanted);

/** The message for a run without failures, or undefined if the user cancelled it. */
export function successText(
  { items }: ImportRunSnapshot,
  target: string,
  language: InterfaceLanguage,
): string | undefined {
  const text = textIn(language);
  const [done, kept] = [withStatus(items, 'done').length, withStatus(items, 'leftOut').length];
  const parts = [
    done > 0 && text(`已导入 ${done} 个资源到 ${target}`, `Imported ${done} resource(s) to ${target}`),
    kept > 0 && text(`保留了 ${kept} 个已有的资源`, `Kept ${kept} existing resource(s)`),
  ];
  return parts.filter(Boolean).join(text('；', '; ')) || undefined;
}

export function failureTitle({ items }: ImportRunSnapshot, language: InterfaceLanguage): string {
  const text = textIn(language);
  const failures = withStatus(items, 'failed');
  const unconfirmed = failures.filter(({ isUnconfirmed }) => isUnconfirmed).length;
  const [refused, total] = [failures.length - unconfirmed, items.length];
  const parts = [
    refused > 0 && text(`${refused} 个未能导入`, `${refused} of ${total} could not be imported`),
    unconfirmed > 0 &&
      text(
        `${unconfirmed} 个未收到服务器确认`,
        `${unconfirmed} of ${total} were not confirmed by the server`,
      ),
  ].filter(Boolean);
  return text(`${total} 个资源中有 ${parts.join('，')}`, parts.join('; '));
}

interface FailureListProps {
  items: readonly ImportItemState[];
  language: InterfaceLanguage;
}

/** Names what failed and why. */
export function FailureList({ items, language }: FailureListProps) {
  const text = textIn(language);
  const failed = withStatus(items, 'failed');
  const more = failed.length - MAX_NAMES;
  return (
    <>
      <ul>
        {failed.slice(0, MAX_NAMES).map(({ item, reason }) => (
          <li key={item.id}>{`${item.name}${text('：', ': ')}${reason}`}</li>
        ))}
      </ul>
      {more > 0 && <div>{text(`另有 ${more} 个`, `and ${more} more`)}</div>}
    </>
  );
}

/** The failures of the run that a dialog has started. Its notice lies behind the dialog. */
export function RunFailures({ run, language }: { run: ImportRun; language: InterfaceLanguage }) {
  const snapshot = useObservable(run);
  if (withStatus(snapshot.items, 'failed').length === 0) return null;
  return (
    <Alert
      showIcon
      type="error"
      className="kx-import__failures"
      title={failureTitle(snapshot, language)}
      description={<FailureList items={snapshot.items} language={language} />}
    />
  );
}
