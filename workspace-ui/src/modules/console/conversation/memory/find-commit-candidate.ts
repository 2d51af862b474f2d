import type {
  HalvetBotMessage,
  HalvetBotPart,
  ToolTask,
} from '@workspace-ui/components/halvet-bot/model/bot-message';
import { isTerminalTaskStatus } from '@workspace-ui/tasks/task-model';
import { classifyPart, isUnfailedTool, tasksOfPart } from '../service/tasks-of-part';

export interface CommitCandidate {
  /** The answer that offers the commit. */
  id?: string;
  memoryWritten: boolean;
  /** A memory task of the turn that is still running. */
  memoryTask?: ToolTask;
}

/** Inspects the latest finished turn. `resolve` returns the tracked state of a task. */
export function findCommitCandidate(
  messages: readonly HalvetBotMessage[],
  resolve: (task: ToolTask) => ToolTask = (task) => task,
): CommitCandidate {
  const turn = messages.slice(messages.findLastIndex(({ role }) => role === 'user') + 1).toReversed();
  const answer = turn.find(
    ({ role, interrupted, clientError, parts }) =>
      role === 'assistant' && (interrupted || (!clientError && parts.some(hasContent))),
  );
  const tools = turn.flatMap(({ parts }) => parts).filter(isUnfailedTool);
  const tasks = tools
    .flatMap(tasksOfPart)
    .map(resolve)
    .filter(({ kind }) => kind === 'memory');
  return {
    id: answer?.interrupted ? undefined : answer?.id,
    memoryWritten:
      tasks.some(({ status }) => status === 'completed') ||
      tools.some((part) => (part.type === 'tool' && part.memoryWritten) || classifyPart(part).written),
    memoryTask: tasks.find(({ status }) => !isTerminalTaskStatus(status)),
  };
}

const hasContent = (part: HalvetBotPart): boolean =>
  part.type === 'text' ? part.text.trim() !== '' : part.type === 'tool' || part.type === 'tool_result';
