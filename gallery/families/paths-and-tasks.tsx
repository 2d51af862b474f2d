/*
 * Shows long paths shortened in the middle, links to resources, and a list of tasks in different
 * states. The paths and links share one sample URI, and only the path example has state, a width
 * set by a slider.
 */
import { MiddleEllipsisPath } from '@workspace-ui/components/middle-ellipsis-path/middle-ellipsis-path';
import { ResourceLink } from '@workspace-ui/components/resource-link/resource-link';
import { TaskStatus } from '@workspace-ui/components/task-status/task-status';
import { TASK_STATUSES } from '@workspace-ui/tasks/task-model';
import { Slider } from 'antd';
import { useState } from 'react';
import { type Family, say } from '../family';

const URI = 'halvet://resources/payments-api/src/gateway/retry-policies/backoff.ts';

/**
 * The slider sets the width of the box around both paths, so their shortening can be watched from
 * 60 to 560 pixels. The second path ends in a slash and collapses from its end.
 */
function Paths() {
  const [width, setWidth] = useState(320);
  return (
    <div>
      <Slider min={60} max={560} value={width} onChange={setWidth} style={{ width: 560 }} />
      <div className="gallery-box" style={{ width }}>
        <MiddleEllipsisPath value={URI} focusable />
        <br />
        <MiddleEllipsisPath value={`${URI}/`} collapseFromEnd />
      </div>
    </div>
  );
}

/**
 * The second link gets no onOpenUri, to show a link without a handler.
 */
function Links() {
  return (
    <>
      <ResourceLink uri={URI} onOpenUri={() => {}}>
        backoff.ts
      </ResourceLink>
      <ResourceLink uri={URI}>{say('无法打开', 'Nothing opens it')}</ResourceLink>
    </>
  );
}

/**
 * The first task has no status at all. Generated ids start at 'task-1', so they stay distinct from
 * 'task-8' and 'task-9' as long as TASK_STATUSES has at most seven entries. The last task is still
 * running while its queryError reports a failed query.
 */
function Tasks() {
  return (
    <TaskStatus
      tasks={[
        { id: 'task-0' },
        ...TASK_STATUSES.map((status, i) => ({
          id: `task-${i + 1}`,
          status,
          stage: i === 1 ? 'parsing' : undefined,
        })),
        { id: 'task-8', status: 'failed', error: say('文件超过 10 MB', 'The file is over 10 MB') },
        { id: 'task-9', status: 'running', queryError: { code: 'invalid-response' } },
      ]}
    />
  );
}

export default {
  title: 'Paths, links, tasks',
  examples: { Path: Paths, 'Resource link': Links, 'Task status': Tasks },
} satisfies Family;
