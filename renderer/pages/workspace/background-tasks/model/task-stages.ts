/*
 * Derives from a task's status, stage and queue counts the steps of the detail drawer, the compact
 * pipeline of a list row and a progress estimate. `stageStates` works out the states once for both
 * step views, which then only choose names and counts by task type. The parse state comes first,
 * because the queue states depend on it.
 */
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import {
  isPlainObject,
  numberOrNothing,
  type PlainObject,
  recordOrEmpty,
} from '@ui-base/records/plain-object';
import type { BackgroundTask } from '@workspace-ui/server/tasks';

/**
 * These are also task status names, which lets the stage icon take its label from the status
 * labels.
 */
export type StageState = 'pending' | 'running' | 'completed' | 'failed';

export interface TaskStageStep {
  name: string;
  state: StageState;
  count?: number;
}

/** One step, or several that run side by side. */
export type TaskPipelineGroup = readonly TaskStageStep[];

type QueueName = 'Semantic' | 'Embedding';

/**
 * The empty entry stands for a task without a stage, which counts as still parsing.
 */
const PARSING_STAGES = ['', 'queued', 'started', 'fetching', 'parsing'];
const PERCENT_BY_STAGE = new Map([
  ['completed', 90],
  ['processing_queue', 90],
  ['finalizing', 65],
  ['extracting', 65],
  ['parsing', 40],
  ['fetching', 25],
  ['started', 25],
]);

/** Returns the numbered steps of the detail drawer. */
export function taskStageSteps(task: BackgroundTask, language: InterfaceLanguage): TaskStageStep[] {
  const text = textIn(language);
  const { whole, parse, semantic, embedding } = stageStates(task);
  const result = recordOrEmpty(task.result);
  // Shared by the task types that end in embedding; those that know a number of items add `count`
  // to a copy.
  const embed = { name: text('向量入库', 'Embedding'), state: embedding };
  switch (task.task_type) {
    case 'session_commit':
      return [{ name: text('会话提交与记忆抽取', 'Session Commit & Memory Extraction'), state: whole }];
    case 'compile':
      return [{ name: text('上下文编译执行', 'Context Compilation'), state: whole }];
    case 'fs_rm':
      return [{ name: text('删除资源与索引清理', 'Delete Resource & Cleanup'), state: whole }];
    case 'admin_reindex':
    case 'snapshot_restore_reindex':
      return [
        { name: text('外部解析', 'Parse'), state: parse },
        { ...embed, count: numberOrNothing(result.reindexed_items) },
      ];
    case 'connector_import':
      // Authentication has no signal of its own: it counts as done once the task is no longer
      // pending, even if the task failed.
      return [
        {
          name: text('连接器鉴权', 'Connector Auth'),
          state: task.status === 'pending' ? 'pending' : 'completed',
        },
        { name: text('资源拉取', 'Fetch'), state: parse, count: numberOrNothing(result.downloaded_files) },
        { name: text('语义处理', 'Semantic'), state: semantic },
        embed,
      ];
    default:
      return [
        { name: text('内容解析', 'Parse'), state: parse },
        { name: text('语义提炼', 'Semantic'), state: semantic, count: processedBy('Semantic', task) },
        { ...embed, count: processedBy('Embedding', task) },
      ];
  }
}

/** Returns the compact pipeline of a list row. */
export function taskPipeline(task: BackgroundTask, language: InterfaceLanguage): TaskPipelineGroup[] {
  const text = textIn(language);
  const states = stageStates(task);
  const parse = { name: text('解析', 'Parse'), state: states.parse };
  const embedding = { name: text('向量', 'Embedding'), state: states.embedding };
  switch (task.task_type) {
    case 'session_commit':
      return [[{ name: text('抽取记忆', 'Extract Memory'), state: states.whole }]];
    case 'compile':
      return [[{ name: text('编译生成', 'Compile'), state: states.whole }]];
    case 'fs_rm':
      return [[{ name: text('删除资源', 'Delete'), state: states.whole }]];
    case 'admin_reindex':
    case 'snapshot_restore_reindex':
      return [[parse], [embedding]];
    default:
      // The inner array holds the two steps that run side by side. Connector imports land here
      // too, so their row has no authentication step.
      return [[parse], [{ name: text('语义', 'Semantic'), state: states.semantic }, embedding]];
  }
}

/** Estimates a running task's progress; the server reports no total. */
export function taskProgressPercent(task: BackgroundTask): number {
  const embedded = processedBy('Embedding', task);
  // Embedding fills the upper half and is full at 20 items: 0 gives 50, 10 give 75. It is tested
  // first because it is the later step.
  if (embedded !== undefined) return Math.round(50 + 50 * Math.min(1, embedded / 20));
  const summarised = processedBy('Semantic', task);
  // Summaries move from 20 to 50 over five items, so 1 gives 26. The cap meets the 50 at which
  // embedding begins, so the estimate doesn't fall when that queue appears.
  if (summarised !== undefined) return Math.round(20 + 30 * Math.min(1, summarised / 5));
  // A stage that isn't in the map, or none at all, gives 45.
  return PERCENT_BY_STAGE.get(stageOf(task)) ?? 45;
}

function stageStates(task: BackgroundTask) {
  const parse = resolveStageStatus(task);
  return {
    whole: stageStatusOf(task.status),
    parse,
    semantic: queueStageStatus('Semantic', task, parse),
    embedding: queueStageStatus('Embedding', task, parse),
  };
}

function stageStatusOf(status: string | undefined): StageState {
  if (status === 'completed') return 'completed';
  // There is no state for cancelled steps, so they are shown as failed.
  if (status === 'failed' || status === 'cancelled') return 'failed';
  return status === 'running' || status === 'cancelling' ? 'running' : 'pending';
}

/** Returns the state of the parse or fetch step. A task that has queues is past it. */
function resolveStageStatus(task: BackgroundTask): StageState {
  if (task.status === 'pending') return 'pending';
  // Queues are tested before failure, so that a task that failed while indexing keeps its parse
  // step completed and the failure falls on a queue.
  if (task.status === 'completed' || taskQueueStatus(task)) return 'completed';
  if (stageStatusOf(task.status) === 'failed') return 'failed';
  // Any stage outside the list, such as `extracting`, means that parsing is over.
  return PARSING_STAGES.includes(stageOf(task)) ? 'running' : 'completed';
}

function queueStageStatus(name: QueueName, task: BackgroundTask, parse: StageState): StageState {
  // A queue can't be ahead of parsing. If parsing failed, the later steps therefore stay pending
  // and don't fail as well.
  if (parse !== 'completed') return 'pending';
  const queue = recordOrEmpty(taskQueueStatus(task)?.[name]);
  // Errors outweigh processed items: 3 processed and 1 error is a failure. A missing count becomes
  // NaN, which fails both comparisons.
  if (Number(queue.error_count) > 0) return 'failed';
  // One processed item is enough for `completed`; a queue that has reported nothing follows the
  // status of the whole task.
  return Number(queue.processed) > 0 ? 'completed' : stageStatusOf(task.status);
}

function taskQueueStatus({ result }: BackgroundTask): PlainObject | undefined {
  const queues = recordOrEmpty(result).queue_status;
  return isPlainObject(queues) ? queues : undefined;
}

const processedBy = (name: QueueName, task: BackgroundTask) =>
  numberOrNothing(recordOrEmpty(taskQueueStatus(task)?.[name]).processed);

/**
 * Stages are compared in lower case without outer spaces, so ` Parsing` matches `parsing`.
 */
const stageOf = ({ stage = '' }: BackgroundTask) => stage.trim().toLowerCase();
