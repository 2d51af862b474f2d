import { useTranslationRevision } from '@ui-base/language/locale-context';
import { isShallowEqual } from '@ui-base/state/use-shallow-stable';
import type { HalvetBotMessage, HalvetBotPart } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { taskKey } from '@workspace-ui/tasks/task-tracker';
import type { useTaskTracking } from '@workspace-ui/tasks/use-task-tracking';
import { useEffect, useMemo } from 'react';
import type { ConversationState } from './engine/conversation-state';
import { withReferenceDisplay } from './engine/user-message';
import { localizeBotError, toError } from './service/bot-errors';
import { tasksOfPart } from './service/tasks-of-part';

export type Tracking = ReturnType<typeof useTaskTracking>;

/** Localises errors, shows references as tags and follows the tasks of tool calls. Other messages keep their identity. */
export function useDisplayedConversation(
  state: ConversationState,
  { tasks, source, track }: Tracking,
  enabled: boolean,
) {
  const revision = useTranslationRevision();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the cached texts belong to one language
  const cache = useMemo(() => new WeakMap<HalvetBotMessage, HalvetBotMessage>(), [revision]);

  const liveParts = state.streaming?.parts;
  useEffect(() => {
    const parts = enabled ? state.messages.flatMap((message) => message.parts) : [];
    for (const task of parts.flatMap(tasksOfPart)) track(task);
  }, [state.messages, enabled, track]);
  useEffect(() => {
    for (const task of liveParts?.flatMap(tasksOfPart) ?? []) track(task);
  }, [liveParts, track]);

  const withTrackedTasks = useMemo(() => {
    const byKey = new Map(tasks.map((task) => [task.key, task]));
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
  }, [tasks, source]);

  const messages = useMemo(
    () => state.messages.map((message) => withTrackedTasks(remember(cache, message, displayMessage))),
    [state.messages, cache, withTrackedTasks],
  );
  const streaming = useMemo(
    () => state.streaming && withTrackedTasks(state.streaming),
    [state.streaming, withTrackedTasks],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: the text changes with the language
  const error = useMemo(() => state.error && localizeBotError(state.error), [state.error, revision]);
  const isErrorListed =
    error !== undefined && state.messages.some(({ clientError }) => clientError === state.error);
  return { messages, streaming, error, isErrorListed };
}

function displayMessage(message: HalvetBotMessage): HalvetBotMessage {
  if (!message.clientError) return withReferenceDisplay(message);
  const clientError = localizeBotError(toError(message.clientError));
  return { ...message, clientError, parts: [{ type: 'text', text: clientError.message }] };
}

function remember<T extends object>(cache: WeakMap<T, T>, key: T, compute: (key: T) => T): T {
  const value = cache.get(key) ?? compute(key);
  cache.set(key, value);
  return value;
}
