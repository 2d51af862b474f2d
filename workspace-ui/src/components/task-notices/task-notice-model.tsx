/*
 * Turns a task and its chosen content into the notice data that the renderer draws. The body shows
 * the description, the result's address and an optional list of files, while the action buttons
 * become the notice's btn. Nothing here keeps state: expanding, dismissing and acting all go back
 * to the caller through callbacks.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { classNames } from '@ui-base/text/class-names';
import { MiddleEllipsisPath } from '@workspace-ui/components/middle-ellipsis-path/middle-ellipsis-path';
import { ResourceLink } from '@workspace-ui/components/resource-link/resource-link';
import type { NoticeData, NoticeType } from '@workspace-ui/context/notice-data';
import { fileTypeIconComponent } from '@workspace-ui/icons/file-type-icon';
import { ChevronRightIcon } from '@workspace-ui/icons/interface-icons';
import type { TaskSnapshot } from '@workspace-ui/tasks/task-model';
import { isFileIndexTask, type TaskNoticeContent } from './task-notice-content';
import { taskNoticeTexts } from './task-notice-texts';
import { TaskResultSummary } from './task-result-summary';

export interface TaskNoticeModelOptions {
  /** The notice's id. */
  id: string;
  task: TaskSnapshot;
  content: TaskNoticeContent;
  /**
   * When false, the result's address is shown as text instead of a link.
   */
  canOpen: boolean;
  /** Whether per-file progress is shown. */
  expanded: boolean;
  onToggle(): void;
  onAction(action: string): void;
  onDismiss(): void;
}

export function taskNoticeModel(options: TaskNoticeModelOptions): NoticeData {
  const { id, task, content, onAction, onDismiss } = options;
  // A host's content may omit the actions, and the notice then has no buttons.
  const { actions = [] } = content;
  return {
    id,
    type: content.type ?? noticeType(task),
    title: content.title,
    content: <TaskNoticeBody {...options} />,
    // The notice doesn't time out while its task is tracked.
    duration: 0,
    onDismiss,
    btn:
      actions.length > 0 &&
      actions.map(({ id: action, label, primary, dismissOnClick }) => (
        <Button
          key={action}
          size="small"
          variant={primary ? 'primary' : 'secondary'}
          onClick={() => {
            // Dismissal comes first, so the notice is already dismissed when the action runs.
            if (dismissOnClick) onDismiss();
            onAction(action);
          }}
        >
          {label}
        </Button>
      )),
  };
}

function noticeType({ status, queryError }: TaskSnapshot): NoticeType {
  if (status === 'completed') return 'success';
  if (status === 'failed') return 'error';
  if (status === 'cancelled') return 'info';
  // Reached only without a final status: a query error then gives a warning, and otherwise the
  // task counts as still loading.
  return queryError ? 'warning' : 'loading';
}

function TaskNoticeBody(options: TaskNoticeModelOptions) {
  const { task, content } = options;
  // Only an explicit false hides the address, so leaving the option out shows it.
  const uri = content.showResourceUri === false ? undefined : task.uri;
  // A finished compile task gets the summary in place of the address and file list, whatever
  // canOpen says.
  if (uri && task.kind === 'compile' && task.status === 'completed') {
    return <TaskResultSummary description={content.description} uri={uri} />;
  }
  // The items check uses a ternary because React would print the 0 of an empty list.
  return (
    <>
      {content.description && <div>{content.description}</div>}
      {uri && <ResultAddress {...options} uri={uri} />}
      {task.items?.length ? <FileProgress {...options} items={task.items} /> : null}
    </>
  );
}

/** File index URIs are long, so they are truncated in the middle. */
function ResultAddress({ uri, task, canOpen, onAction }: TaskNoticeModelOptions & { uri: string }) {
  const isFileIndex = isFileIndexTask(task);
  // Without a link around it, the shortened path has to be focusable itself to be reachable by
  // keyboard.
  if (!canOpen) return isFileIndex ? <MiddleEllipsisPath value={uri} focusable /> : <div>{uri}</div>;
  // The link sends the same open-result action as the button, but never dismisses the notice by
  // itself. For a file index the label carries the full URI, because the visible text is
  // shortened.
  return (
    <ResourceLink
      uri={uri}
      className="kx-console__task-result"
      aria-label={isFileIndex ? uri : undefined}
      onOpenUri={() => onAction('open-result')}
    >
      {isFileIndex ? <MiddleEllipsisPath value={uri} /> : uri}
    </ResourceLink>
  );
}

interface FileProgressProps extends Pick<TaskNoticeModelOptions, 'expanded' | 'onToggle'> {
  items: NonNullable<TaskSnapshot['items']>;
}

/**
 * The caller owns the expanded flag, so the list stays as it was when the notice data is rebuilt.
 */
function FileProgress({ items, expanded, onToggle }: FileProgressProps) {
  const texts = taskNoticeTexts();
  return (
    <>
      <button type="button" className="kx-console__task-toggle" aria-expanded={expanded} onClick={onToggle}>
        {expanded ? texts.hideFileProgress : texts.fileProgress}
        <ChevronRightIcon
          width={12}
          height={12}
          className={classNames(
            'kx-console__task-toggle-icon',
            expanded && 'kx-console__task-toggle-icon--up',
          )}
        />
      </button>
      {expanded && (
        <ul className="kx-task-status__items">
          {items.map(({ key, name, state, detail }) => {
            // The capital letter matters, since JSX treats a lowercase name as an HTML element. An
            // item without a name has no icon and is listed by its key.
            const Icon = name && fileTypeIconComponent(name);
            return (
              <li key={key} data-item-state={state} title={detail}>
                {Icon && <Icon className="kx-task-status__item-icon" width={14} height={14} />}
                {name ?? key}
              </li>
            );
          })}
        </ul>
      )}
    </>
  );
}
