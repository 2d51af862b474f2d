/*
 * Shows notices in a gallery: static cards, two stacks that grow on a click, requests that fail,
 * short messages and notices about tasks. Sample data is built here, and the examples that change
 * keep it in their own React state, so one example doesn't affect another. In the stacks, a click
 * appends a notice and the component asks for its removal by id. The task examples work the other
 * way round: the notice component hands a tracker up to its parent, which then feeds tasks into
 * it.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { FormField } from '@workspace-ui/components/fields/form-field';
import { TextInput } from '@workspace-ui/components/fields/text-input';
import { TaskNotices } from '@workspace-ui/components/task-notices/task-notices';
import type { HostTaskTracking } from '@workspace-ui/components/task-notices/use-host-upload-tracking';
import type { NoticeData, NoticeType } from '@workspace-ui/context/notice-data';
import { useClient } from '@workspace-ui/context/use-client';
import { Notice } from '@workspace-ui/notices/notice';
import { NotificationStack, StackedNotifications } from '@workspace-ui/notices/notification-stack';
import { type MessageKind, useMessageNotices } from '@workspace-ui/notices/use-message-notices';
import { ConsoleProvider } from '@workspace-ui/tasks/console-context';
import type { TrackedTask } from '@workspace-ui/tasks/task-tracker';
import { useState } from 'react';
import { type Family, say } from '../family';

/**
 * The order matters: Stacks picks from the first four entries only, so 'loading' and 'normal'
 * appear just in Types.
 */
const TYPES: NoticeType[] = ['info', 'success', 'warning', 'error', 'loading', 'normal'];

/**
 * The id falls back to the type, which is unique only while each type is used once. Callers that
 * repeat a type must pass their own id. For types other than 'error', btn is false, which React
 * renders as nothing.
 */
const sample = (type: NoticeType, id: string = type): NoticeData => ({
  id,
  type,
  duration: 0,
  title: say('导入失败', 'Import failed'),
  content: say('limits.yaml 超过 10 MB 的上限。', 'limits.yaml is over the limit of 10 MB.'),
  btn: type === 'error' && <Button size="small">{say('重试', 'Retry')}</Button>,
});

/**
 * Closing a card has no effect on the list, because onRemove is empty and the cards come from the
 * constant TYPES.
 */
function Types() {
  return TYPES.map((type) => (
    <div key={type} style={{ width: 360 }}>
      <Notice
        active
        kind="notification"
        notice={{ ...sample(type), title: type }}
        closeLabel={say('关闭', 'Close')}
        onRemove={() => {}}
      />
    </div>
  ));
}

/**
 * Keeps two separate lists, so timed notices and stacked ones can be added and removed
 * independently.
 */
function Stacks() {
  const [notices, setNotices] = useState<NoticeData[]>([]);
  const [folded, setFolded] = useState<NoticeData[]>([]);
  // The current length picks the type: an empty list gives 'info', three entries give 'error', and
  // four give 'info' again. Since types repeat, each notice gets a random id, which removal and
  // React keys depend on.
  const add = (list: NoticeData[], duration: number) => [
    ...list,
    { ...sample(TYPES[list.length % 4] ?? 'info', crypto.randomUUID()), duration },
  ];
  // Returns an updater instead of a list, so the setter filters the newest state. Several notices
  // can then be removed before the next render without one removal undoing another.
  const without = (id: string) => (list: NoticeData[]) => list.filter((notice) => notice.id !== id);
  return (
    <>
      <Button onClick={() => setNotices(add(notices, 3000))}>{say('3 秒', 'For 3 s')}</Button>
      <NotificationStack notices={notices} onRemove={(id) => setNotices(without(id))} />
      <Button onClick={() => setFolded(add(folded, 0))}>{say('叠放', 'Stacked')}</Button>
      <StackedNotifications
        notices={folded}
        onRemove={(id) => setFolded(without(id))}
        moreLabel={(count) => say(`还有 ${count} 条`, `${count} more`)}
        collapseLabel={say('收起', 'Collapse')}
        closeLabel={say('关闭', 'Close')}
      />
    </>
  );
}

/**
 * The rejection is swallowed so that the loading state is always reset afterwards; this component
 * itself shows nothing about the failure.
 */
function FailingButton() {
  const client = useClient();
  const [loading, setLoading] = useState(false);
  const send = async () => {
    setLoading(true);
    // Without a client the optional chain skips the catch call as well, and the await just
    // continues with undefined.
    await client?.request({ method: 'POST', path: '/api/v1/resources' }).catch(() => {});
    setLoading(false);
  };
  return (
    <Button variant="primary" loading={loading} onClick={send}>
      {say('导入', 'Import')}
    </Button>
  );
}

/**
 * Places the same button on the page and inside a dialog. Each copy has its own loading state.
 */
function FailedRequests() {
  const [open, setOpen] = useState(false);
  const close = () => setOpen(false);
  return (
    <>
      <FailingButton />
      <Button onClick={() => setOpen(true)}>{say('在对话框中', 'In a dialog')}</Button>
      <Dialog open={open} showTitle title={say('导入资料', 'Import a resource')} onClose={close}>
        <FormField id="resource" label={say('地址', 'Address')}>
          {(control) => <TextInput {...control} defaultValue="https://docs.example.com/limits" />}
        </FormField>
        <div className="gallery-end">
          <Button variant="text" onClick={close}>
            {say('取消', 'Cancel')}
          </Button>
          <FailingButton />
        </div>
      </Dialog>
    </>
  );
}

function Toasts() {
  // The hook returns its output as an element, so holder has to be rendered along with the
  // buttons. The last message uses the fixed id 'kept' on each click, while the four kinds pass no
  // id.
  const [show, holder, closeAll] = useMessageNotices();
  const kinds: MessageKind[] = ['info', 'success', 'warning', 'error'];
  return (
    <>
      {holder}
      {kinds.map((kind) => (
        <Button
          key={kind}
          onClick={() => show(kind, { content: say('已切换回本机', 'Switched back to this machine') })}
        >
          {kind}
        </Button>
      ))}
      <Button
        onClick={() =>
          show('warning', {
            id: 'kept',
            duration: 0,
            closable: true,
            content: say('需要关闭', 'Stays until closed'),
          })
        }
      >
        {say('保留', 'Kept')}
      </Button>
      <Button variant="text" onClick={closeAll}>
        {say('全部关闭', 'Close all')}
      </Button>
    </>
  );
}

/**
 * Has one task for each of four outcomes. In the failed one the counts add up, 3 completed and 2
 * failed of 5, though items lists only two of them. The ids are just prefixes that Tasks extends.
 */
const TASKS: TrackedTask[] = [
  { id: 'a', kind: 'resource', status: 'running', counts: { completed: 2, total: 5, failed: 0 } },
  { id: 'b', kind: 'compile', status: 'completed', uri: 'halvet://resources/payments-api/wiki/' },
  {
    id: 'c',
    kind: 'resource',
    status: 'failed',
    uri: 'halvet://resources/payments-api',
    counts: { completed: 3, total: 5, failed: 2 },
    items: [
      { key: '1', name: 'README.md', state: 'completed' },
      { key: '2', name: 'limits.yaml', state: 'failed', detail: 'over 10 MB' },
    ],
  },
  { id: 'd', kind: 'skill', status: 'cancelled' },
];

/**
 * The tracker is undefined until TaskNotices passes it up through onTaskTrackingChange. A click
 * before that tracks nothing but still moves on to the next sample.
 */
function Tasks({ style }: { style: 'native' | 'workbench' }) {
  const [tracking, setTracking] = useState<HostTaskTracking>();
  const [next, setNext] = useState(0);
  // The counter is never wrapped, only the index is: at 5, 5 % 4 gives 1, the task with id 'b'.
  const task = TASKS[next % TASKS.length];
  return (
    <ConsoleProvider>
      <Button
        onClick={() => {
          // Adding the counter makes ids differ between rounds, as 'b1' and later 'b5', so a
          // repeated sample counts as a new task.
          if (task) tracking?.track({ ...task, id: `${task.id}${next}` });
          setNext(next + 1);
        }}
      >
        {say('下一个任务', 'Next task')}
      </Button>
      <div style={{ width: 360 }}>
        <TaskNotices
          notificationStyle={style}
          onOpenMemoryUri={() => {}}
          onTaskTrackingChange={(given) => setTracking(given)}
        />
      </div>
    </ConsoleProvider>
  );
}

export default {
  title: 'Notices',
  examples: {
    Types,
    'In the corner': Stacks,
    'A request that fails': FailedRequests,
    Toasts,
    "A console's tasks": () => <Tasks style="native" />,
    'Tasks in the corner': () => <Tasks style="workbench" />,
  },
} satisfies Family;
