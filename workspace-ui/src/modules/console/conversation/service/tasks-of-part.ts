import type {
  HalvetBotPart,
  ToolPart,
  ToolResultPart,
  ToolTask,
} from '@workspace-ui/components/halvet-bot/model/bot-message';
import { extractCommandTasks } from '../../dispatch/extract-command-tasks';
import { classifyToolResult, type ToolResultClass } from './classify-tool-result';

type ToolActivity = ToolPart | ToolResultPart;

// Parts are immutable, and reading their output means parsing JSON.
const knownTasks = new WeakMap<ToolActivity, readonly ToolTask[]>();

export const isUnfailedTool = (part: HalvetBotPart): part is ToolActivity =>
  (part.type === 'tool' && part.status !== 'error') || (part.type === 'tool_result' && !part.isError);

export const classifyPart = (part: ToolActivity): ToolResultClass =>
  classifyToolResult({
    name: part.name,
    path: part.type === 'tool' ? part.endpoint?.path : undefined,
    output: part.output,
  });

/** Returns the background tasks that a message part announces. */
export function tasksOfPart(part: HalvetBotPart): readonly ToolTask[] {
  if (!isUnfailedTool(part)) return [];
  const tasks =
    part.tasks ?? knownTasks.get(part) ?? tasksOfResult(part.name ?? '', part.output, classifyPart(part));
  knownTasks.set(part, tasks);
  return tasks;
}

export function tasksOfResult(name: string, output: unknown, result: ToolResultClass): ToolTask[] {
  const { taskId, completedTaskId } = result;
  if (completedTaskId) return [{ id: completedTaskId, kind: 'memory', status: 'completed' }];
  if (result.failed || result.written) return [];
  const tasks = extractCommandTasks(name, output);
  return taskId ? [tasks.find(({ id }) => id === taskId) ?? { id: taskId, kind: 'memory' }] : tasks;
}
