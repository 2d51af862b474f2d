import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useReplaceReferenceHandle } from '@workspace-ui/components/context-picker/references/use-reference-selection';
import type { HalvetBotProps } from '@workspace-ui/components/halvet-bot/halvet-bot-props';
import type { BotReference } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { withSessionId } from '@workspace-ui/components/halvet-bot/model/message-debug';
import { useEffect, useEffectEvent, useMemo } from 'react';
import { useCompileInteraction } from '../compile-wizard/use-compile-interaction';
import type { ChatInput } from '../options/bot-service';
import type { ConversationOptions, HostConversation } from '../options/chat-options';
import type { ConsoleProps } from '../options/console-props';
import { AttachmentRefusal, ConversationFeedback } from './conversation-feedback';
import { conversationHistoryState } from './conversation-history-state';
import { useMemoryCommitAction } from './memory/use-memory-commit-action';
import { useConversationSessions } from './sessions/use-conversation-sessions';
import { useConsoleChat } from './use-console-chat';
import { useConsoleQuickInputs } from './use-console-quick-inputs';
import { useConversationInput } from './use-conversation-input';

/** Turns the console's props into those of the bot panel, the session header and the notices. */
export function useConsoleConversation(host: ConsoleProps, options: ConversationOptions) {
  const { enabled, locale, scopeKey, requestOptions, hitl } = options;
  const conversation: HostConversation = host.conversation ?? {};
  const { sessions: hostSessions, headerActions, ...hostPanel } = conversation;
  const onOpenUri = conversation.onOpenUri ?? host.onOpenUri;

  const chat = useConsoleChat(options);
  const input = useConversationInput(chat, options, conversation);
  const { sessions, switching, refreshSessions } = useConversationSessions({
    chat,
    options,
    host: hostSessions,
    resetInput: input.reset,
  });
  const wizard = useCompileInteraction(chat, {
    enabled: enabled && !conversation.interaction,
    locale,
    hitl,
    requestOptions: useMemo(
      () => ({ ...requestOptions, signal: chat.signal }),
      [requestOptions, chat.signal],
    ),
    scopeKey,
    customChat: options.service !== undefined,
    onOpenUri,
  });
  const commit = useMemoryCommitAction(
    chat,
    wizard.messages,
    enabled && !switching && options.memoryCommit !== false,
  );

  const isStreaming = chat.status === 'streaming';
  const isSending = switching || isStreaming || chat.status === 'loading';
  const busy = isSending || chat.isSubmitting;
  const { draft, onDraftChange } = input;
  const quickInputs = useConsoleQuickInputs({
    conversation,
    busy,
    draft,
    onDraftChange,
    onSelect: options.onQuickInputSelect,
  });
  useSessionStateReport(options, chat.sessionId, busy);

  const replaceReferences = useStableCallback((references: BotReference[]) => {
    if (conversation.isAvailable !== false && !busy) input.references?.onChange(references);
  });
  useReplaceReferenceHandle(options.referenceSelection?.replaceRef, replaceReferences, true);

  const onSend = useStableCallback(async (payload: ChatInput) => {
    // The first message creates the session.
    if (await input.send(payload)) void refreshSessions();
  });
  const onMessageAction = useStableCallback((messageId: string, key: string) => {
    if (!commit.onMessageAction(messageId, key)) conversation.onMessageAction?.(messageId, key);
  });
  const sessionId = enabled ? chat.sessionId : hostSessions?.currentId;
  const debugContext = useMemo(
    () => withSessionId(conversation.debugContext, sessionId),
    [conversation.debugContext, sessionId],
  );

  const hosted: HalvetBotProps = {
    messages: [],
    ...hostPanel,
    debugContext,
    draft,
    onDraftChange,
    onOpenUri,
  };
  const managed: Partial<HalvetBotProps> = {
    ...input.attachmentProps,
    ...quickInputs,
    references: conversation.references ?? input.references,
    messages: commit.messages,
    messageList: conversation.messageList ?? conversationHistoryState(chat, switching),
    interaction: conversation.interaction ?? wizard.interaction,
    streaming: chat.streaming,
    listKey: `${host.scopeKey ?? ''}:${chat.sessionId ?? 'new'}`,
    isSending,
    canSendWhileStreaming: chat.canSteer && isStreaming && chat.sessionId !== undefined,
    isSubmitting: chat.isSubmitting,
    onSend,
    onCancel: chat.canInterrupt && isStreaming ? chat.abort : undefined,
    onMessageAction,
  };
  const feedback = enabled && (
    <>
      <ConversationFeedback key={managed.listKey} chat={chat} />
      {input.refusal && <AttachmentRefusal error={input.refusal} />}
      {commit.feedback}
    </>
  );
  return {
    panel: enabled ? { ...hosted, ...managed } : hosted,
    sessions,
    headerActions,
    feedback,
    leaveConversation: chat.leaveConversation,
  };
}

function useSessionStateReport(
  { enabled, onSessionStateChange }: ConversationOptions,
  sessionId: string | undefined,
  busy: boolean,
): void {
  const report = useEffectEvent<NonNullable<typeof onSessionStateChange>>((state) =>
    onSessionStateChange?.(state),
  );
  const id = enabled ? sessionId : undefined;
  const isBusy = enabled && busy;
  useEffect(() => void report({ id, isReady: enabled, isBusy }), [id, enabled, isBusy]);
}
