/*
 * Renders a file change item as a disclosure with one row per change. A row has two buttons, one
 * for the file and one for its diff, and a click goes to the host's callback, if there is one, and
 * then to `context.emit`. The title is a component of its own, because it switches between plain
 * text and a layout with path and diff counts.
 */
import { FileIcon } from '../../chat-icons';
import { pathBaseName } from '../activity-formats';
import type { FileChangeItem } from '../activity-item';
import { ActivityFileDiffStats } from '../activity-parts';
import type { ActivityViewProps } from '../activity-renderer';
import { fileChangeTitleText, fileChangeVerb } from '../activity-titles';
import { useActivityLook } from '../use-activity-look';
import { ItemDisclosure } from './item-disclosure';

export function FileChangeActivity({ item, context }: ActivityViewProps<FileChangeItem>) {
  const { t, classes } = useActivityLook();
  // The event is emitted even when the host gave no callback, so a listener on either route hears
  // of the click.
  const openFile = (path: string) => {
    context.callbacks.onOpenFile?.(path, item.id);
    context.emit('file.open', { path });
  };
  // This callback takes the item id first and the path second, the reverse of `onOpenFile`, so the
  // two calls are not interchangeable.
  const openDiff = (path: string) => {
    context.callbacks.onOpenDiff?.(item.id, path);
    context.emit('file.diff.open', { path });
  };
  return (
    <ItemDisclosure
      context={context}
      icon={<FileIcon />}
      title={<FileChangeTitle item={item} />}
      detailClass="fileList"
    >
      {item.changes.map(({ path, kind, additions, deletions }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same path can be changed twice
        <div key={index} className={classes('fileRow')}>
          <FileIcon className={classes('fileRow__icon')} />
          <span className={classes('fileActionLabel')}>{fileChangeVerb(kind, item.status, t)}</span>
          <button type="button" className={classes('filePath')} title={path} onClick={() => openFile(path)}>
            {pathBaseName(path)}
          </button>
          <button
            type="button"
            className={classes('fileDiffButton')}
            aria-label={t('aria.openDiffFor', { path })}
            onClick={() => openDiff(path)}
          >
            <ActivityFileDiffStats additions={additions} deletions={deletions} />
            <span className={classes('fileChangeDot')} aria-hidden="true" />
          </button>
        </div>
      ))}
    </ItemDisclosure>
  );
}

function FileChangeTitle({ item: { changes, status } }: { item: FileChangeItem }) {
  const { t, classes } = useActivityLook();
  // Undefined when `changes` is empty, which the next check turns into the text title.
  const [change] = changes;
  // Just a single change that is still running gets the layout with path and counts. Two running
  // changes, or one that has finished, get the text title.
  if (status !== 'running' || !change || changes.length > 1) return fileChangeTitleText(changes, status, t);
  return (
    <span className={classes('fileChangeTitle')}>
      {fileChangeVerb(change.kind, status, t)}
      <span className={classes('fileTitlePath')}>{pathBaseName(change.path)}</span>
      <ActivityFileDiffStats additions={change.additions} deletions={change.deletions} />
    </span>
  );
}
