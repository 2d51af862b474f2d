import { toError } from '@shared/thrown-values';
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { isShallowEqual } from '@ui-base/state/use-shallow-stable';
import type {
  HalvetBotMessage,
  HalvetBotPart,
  ToolTask,
} from '@workspace-ui/components/halvet-bot/model/bot-message';
import { inheritSpans, spansForData } from '@workspace-ui/monitoring/data-spans';
import { useMonitoringFrame } from '@workspace-ui/monitoring/monitoring-context';
import type { MonitoringBinding, Span } from '@workspace-ui/monitoring/span';
import { isTerminalTaskStatus } from '@workspace-ui/tasks/task-model';
import { taskKey } from '@workspace-ui/tasks/task-tracker';
import type { useTaskTracking } from '@workspace-ui/tasks/use-task-tracking';
import { useEffect, useMemo } from 'react';
import type { ConversationState } from './engine/conversation-state';
import { REPLY_STAGE } from './engine/reply-report';
import { withReferenceDisplay } from './engine/user-message';
import { localizeBotError } from './service/bot-errors';
import { tasksOfPart } from './service/tasks-of-part';

export type Tracking = ReturnType<typeof useTaskTracking>;

/** Localises errors, shows references as tags and follows the tasks of tool calls. Other messages keep their identity. */
export function useDisplayedConversation(
  state: ConversationState,
  { tasks, source, track }: Tracking,
  enabled: boolean,
) {
  const revision = useTranslationRevision();
  const frame = useMonitoringFrame();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the cached texts belong to one language
  const cache = useMemo(() => new WeakMap<HalvetBotMessage, HalvetBotMessage>(), [revision]);

  const byKey = useMemo(() => new Map(tasks.map((task) => [task.key, task])), [tasks]);
  useEffect(() => {
    const parent = replySpanOf(frame, state.messages);
    const isRunning = ({ id }: ToolTask) => {
      const status = byKey.get(taskKey(source, id))?.status;
      return status !== undefined && !isTerminalTaskStatus(status);
    };
    for (const { parts, restored } of enabled ? state.messages : []) {
      for (const task of parts.flatMap(tasksOfPart)) {
        // The stored status is that of the task's start. Until the server says that it still runs, it has no notice.
        if (restored && !isRunning(task))
          track({ ...task, status: undefined }, { parent, origin: 'command' });
        else track(task, { parent });
      }
    }
  }, [state.messages, enabled, track, frame, byKey, source]);
  useEffect(() => {
    const parent = replySpanOf(frame, state.streaming);
    for (const task of state.streaming?.parts.flatMap(tasksOfPart) ?? []) track(task, { parent });
  }, [state.streaming, track, frame]);

  const withTrackedTasks = useMemo(() => {
    const results = new WeakMap<HalvetBotPart, HalvetBotPart>();
    const follow = (part: HalvetBotPart): HalvetBotPart => {
      const announced = tasksOfPart(part);
      if (announced.length === 0 || (part.type !== 'tool' && part.type !== 'tool_result')) return part;
      const tracked = announced.map((task) => ({
        ...task,
        ...byKey.get(taskKey(source, task.id)),
        kind: task.kind,
      }));
      return remember(results, part, () => ({ ...part, tasks: tracked }));
    };
    return <Holder extends { parts: readonly HalvetBotPart[] }>(holder: Holder): Holder => {
      const parts = holder.parts.map(follow);
      return isShallowEqual(parts, holder.parts) ? holder : { ...holder, parts };
    };
  }, [byKey, source]);

  const { refusedIds } = state;
  const messages = useMemo(() => {
    const shown = state.messages.map((message) => {
      const displayed = withTrackedTasks(remember(cache, message, displayMessage));
      return refusedIds?.has(message.id) ? remember(MARKED, displayed, markUnsaved) : displayed;
    });
    return inheritSpans(frame, shown, state.messages);
  }, [state.messages, refusedIds, cache, withTrackedTasks, frame]);
  const streaming = useMemo(
    () => state.streaming && inheritSpans(frame, withTrackedTasks(state.streaming), state.streaming),
    [state.streaming, withTrackedTasks, frame],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: the text changes with the language
  const error = useMemo(() => state.error && localizeBotError(state.error), [state.error, revision]);
  const { persistenceError: saveError } = state;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the text changes with the language
  const persistenceError = useMemo(() => saveError && localizeBotError(saveError), [saveError, revision]);
  const isErrorListed =
    error !== undefined && state.messages.some(({ clientError }) => clientError === state.error);
  return { messages, streaming, error, persistenceError, isErrorListed };
}

const replySpanOf = (frame: MonitoringBinding | undefined, data: unknown): Span | undefined =>
  frame && spansForData(frame, [data]).find(({ node }) => node.stage === REPLY_STAGE);

function displayMessage(message: HalvetBotMessage): HalvetBotMessage {
  if (!message.clientError) return withReferenceDisplay(message);
  const clientError = localizeBotError(toError(message.clientError));
  return { ...message, clientError, parts: [{ type: 'text', text: clientError.message }] };
}

/** Lets a marked message keep its identity. */
const MARKED = new WeakMap<HalvetBotMessage, HalvetBotMessage>();
const markUnsaved = (message: HalvetBotMessage): HalvetBotMessage => ({ ...message, unsaved: true });

function remember<T extends object>(cache: WeakMap<T, T>, key: T, compute: (key: T) => T): T {
  const value = cache.get(key) ?? compute(key);
  cache.set(key, value);
  return value;
}
