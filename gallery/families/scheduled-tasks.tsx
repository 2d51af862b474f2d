/*
 * Renders parts of the scheduled tasks page with sample data in place of a server. The examples
 * play the host: they hold tasks or a pending confirmation in React state, pass them down, and
 * apply the changes that come back through callbacks. Nothing is saved, so a remount starts again
 * from the samples. The components are wrapped with withTaskTexts before they are exported.
 */
import { CompileConfigurationSummary } from '@renderer/pages/workspace/scheduled-tasks/details/compile-configuration-summary';
import { CompileExecutionHistory } from '@renderer/pages/workspace/scheduled-tasks/executions/compile-execution-history';
import type { HistoryPresentation } from '@renderer/pages/workspace/scheduled-tasks/executions/execution-history-row';
import { useTranslate } from '@renderer/pages/workspace/scheduled-tasks/frame/text-contexts';
import { ImportTaskTableHost } from '@renderer/pages/workspace/scheduled-tasks/import-tasks/import-task-table';
import { CompileTaskList } from '@renderer/pages/workspace/scheduled-tasks/list/compile-task-list';
import { toCompileTaskRow } from '@renderer/pages/workspace/scheduled-tasks/list/compile-task-row';
import { scheduleLabelOf } from '@renderer/pages/workspace/scheduled-tasks/model/schedule-label';
import { CompileTaskSearchField } from '@renderer/pages/workspace/scheduled-tasks/widgets/compile-task-search-field';
import { SourceDirectoryTags } from '@renderer/pages/workspace/scheduled-tasks/widgets/source-directory-tags';
import { TaskConfirmDialog } from '@renderer/pages/workspace/scheduled-tasks/widgets/task-confirm-dialog';
import type { TaskConfirmation } from '@renderer/pages/workspace/scheduled-tasks/widgets/task-confirmation';
import { VersionCopyButton } from '@renderer/pages/workspace/scheduled-tasks/widgets/version-copy-button';
import { Flex } from 'antd';
import { useState } from 'react';
import { type Family, say } from '../family';
import { COMPILE_TASKS, IMPORT_TASKS, RUNS, SOURCES } from '../scheduled-tasks/sample-tasks';
import { withTaskTexts } from '../scheduled-tasks/with-task-texts';

/**
 * Deliberately differs from the page size of 5 below: a first batch of 8 fills one page and leaves
 * three tasks for the second.
 */
const BATCH_SIZE = 8;
/**
 * The const assertion keeps 'column' a literal type, which a React style needs; as a plain string
 * it would be rejected.
 */
const LIST_FRAME = { display: 'flex', flexDirection: 'column', width: '100%', height: 280 } as const;

/**
 * Acts as the host of a paged list: it keeps all tasks but hands over only the batches loaded so
 * far.
 */
function NumberedList() {
  const { t } = useTranslate();
  const [tasks, setTasks] = useState(COMPILE_TASKS);
  const [batches, setBatches] = useState(1);
  const [keyword, setKeyword] = useState('');
  // With two batches this takes up to 16 tasks. A slice past the end just stops there, and hasMore
  // below then turns false.
  const loaded = tasks.slice(0, batches * BATCH_SIZE);
  // Also serves as the retry handler, since loading from an array has no failure to recover from.
  const loadMore = () => setBatches(batches + 1);
  // Finds the task by name, so names must be unique in the sample data; two tasks with one name
  // would change together.
  const change = (name: string, changes: Partial<(typeof tasks)[number]>) =>
    setTasks(tasks.map((task) => (task.name === name ? { ...task, ...changes } : task)));

  // The keyword goes to the list as it is, and the rows aren't filtered here. Rows are rebuilt
  // from tasks on each render, so a change shows at once. Opening the schedule shows no form: it
  // turns on automatic updates and sets a daily schedule directly.
  return (
    <div style={{ ...LIST_FRAME, gap: 8 }}>
      <div style={{ width: 240 }}>
        <CompileTaskSearchField value={keyword} onChange={setKeyword} />
      </div>
      <CompileTaskList
        state={{ status: 'ready', tasks: loaded.map((task) => toCompileTaskRow(task, t)) }}
        searchKeyword={keyword}
        includeInitiatorInSearch
        columnOrder={['name', 'ownerUserId', 'taskType', 'scheduleLabel', 'toUri', 'actions']}
        paginationMode="numbered"
        pager={{ pageSize: 5 }}
        pagination={{
          hasMore: loaded.length < tasks.length,
          loadedBatchCount: batches,
          isLoading: false,
          onLoadMore: loadMore,
          onRetry: loadMore,
        }}
        scheduleMenuActivation="focus"
        scheduleConfirmation={{ allowMaskClose: true, useDangerIconColor: true }}
        getDirectoryHref={(uri) => `#${uri}`}
        onSetAutoUpdate={async ({ name }, autoUpdate) => void change(name, { autoUpdate })}
        onOpenSchedule={({ name }) => change(name, { autoUpdate: true, schedule: { frequency: 'daily' } })}
      />
    </div>
  );
}

/**
 * Shows the history in a narrow layout. An action asked for in a row becomes the confirmation that
 * the dialog shows.
 */
function CompactHistory() {
  // Stays undefined until the first request, so no dialog is mounted before that. Closing only
  // sets visible to false and keeps the rest, so the dialog remains mounted with its text while it
  // hides.
  const [confirmation, setConfirmation] = useState<TaskConfirmation>();
  // The five widths add up to 700 pixels, one for each column in order.
  const presentation: HistoryPresentation = {
    columnWidths: [160, 130, 110, 160, 140],
    progressTitle: say('结果', 'Result'),
    retentionNote: false,
    hideSinglePage: true,
    detailsAfterActions: true,
    retryConfirmation: { title: say('再试一次？', 'Try again?'), focusCancel: true },
  };
  return (
    <div style={{ width: '100%' }}>
      <CompileExecutionHistory
        state={{ status: 'ready', data: RUNS }}
        presentation={presentation}
        onOpenExecution={() => {}}
        onRequestAction={setConfirmation}
      />
      {confirmation && (
        <TaskConfirmDialog
          confirmation={confirmation}
          onClose={() => setConfirmation({ ...confirmation, visible: false })}
        />
      )}
    </div>
  );
}

function ConfigurationSummaries() {
  const { t } = useTranslate();
  // The assertion relies on COMPILE_TASKS having at least one entry; with an empty list the
  // destructuring would throw.
  const { toUri, skillUri, schedule } = COMPILE_TASKS[0]!;
  // Both summaries share this value. The second one overrides skillUri with undefined after the
  // spread and hides the target, to show the summary with fewer entries.
  const value = { sources: SOURCES, toUri, skillUri, scheduleLabel: scheduleLabelOf(true, schedule, t) };
  return (
    <Flex gap={40} wrap>
      <CompileConfigurationSummary value={value} onOpenUri={() => {}} />
      <CompileConfigurationSummary value={{ ...value, skillUri: undefined }} isTargetVisible={false} />
    </Flex>
  );
}

/**
 * An update is merged into the row with the same taskId, and fields it doesn't mention keep their
 * values. The search keyword is constant, so this example has no search.
 */
function ImportTasksWithTokenHint() {
  const [tasks, setTasks] = useState(IMPORT_TASKS);
  return (
    <div style={LIST_FRAME}>
      <ImportTaskTableHost
        rows={tasks}
        isLoading={false}
        loadError={false}
        searchKeyword=""
        scheduledOnly
        sourceLabelOverrides={{ url: say('网站', 'Site') }}
        shouldShowTokenConsumptionHint
        resourceId="gallery"
        loadTaskList={() => {}}
        onUpdate={async (update) =>
          setTasks(tasks.map((task) => (task.taskId === update.taskId ? { ...task, ...update } : task)))
        }
      />
    </div>
  );
}

/**
 * Two tags at most are visible, so SOURCES needs more than two entries for the rest to be
 * summarized.
 */
const SmallParts = () => (
  <Flex gap={12} align="center" wrap>
    <SourceDirectoryTags sources={SOURCES} visibleCount={2} />
    <VersionCopyButton value={SOURCES[0]} />
    <VersionCopyButton value="" />
  </Flex>
);

/**
 * The wrapping happens once, when the module loads. Doing it during a render would create a new
 * component type each time, and React would remount the example and lose its state.
 */
export default {
  title: 'Scheduled tasks',
  examples: {
    'Compile tasks in numbered pages': withTaskTexts(NumberedList),
    'Compact execution history': withTaskTexts(CompactHistory),
    'Read-only configuration': withTaskTexts(ConfigurationSummaries),
    'Scheduled imports with the token hint': withTaskTexts(ImportTasksWithTokenHint),
    'Source tags and copy buttons': withTaskTexts(SmallParts),
  },
} satisfies Family;
