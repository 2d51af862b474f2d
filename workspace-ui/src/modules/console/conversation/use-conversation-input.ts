import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useContextReferences } from '@workspace-ui/components/context-picker/references/use-context-references';
import { useAttachmentUploads } from '@workspace-ui/components/halvet-bot/attachments/use-attachment-uploads';
import { useRef, useState } from 'react';
import type { ChatInput } from '../options/bot-service';
import type { ConversationOptions, HostConversation } from '../options/chat-options';
import { useConversationDraft } from '../store/use-conversation-draft';
import { useKeptText } from '../store/use-kept-text';
import { useSendOwner } from '../store/use-send-owner';
import { isSendableImage } from './service/bot-chat-request';
import { botError, localizeBotError } from './service/bot-errors';
import type { ConsoleChat } from './use-console-chat';

/** The message being written, with its references and attachments, and what becomes of them when it is sent. */
export function useConversationInput(
  chat: ConsoleChat,
  options: ConversationOptions,
  conversation: HostConversation,
) {
  const { enabled, scopeKey, requestOptions, service, referenceSelection } = options;
  const { conversationDraft, setConversationDraft: setDraft } = useConversationDraft(chat.service, scopeKey);
  useKeptText('conversation', conversationDraft, setDraft);
  const hasOwnAttachments = enabled && !conversation.onFilesAdded && !conversation.attachments;
  const uploads = useAttachmentUploads(
    hasOwnAttachments ? service?.attachmentUpload : undefined,
    chat.send,
    chat.signal,
  );
  const picker = useContextReferences({
    enabled: enabled && !conversation.references,
    requestOptions,
    scopeKey,
    selection: referenceSelection && { ...referenceSelection, replaceRef: undefined },
  });
  const owner = useSendOwner(chat.send);
  const latestSubmission = useRef(0);
  const [refusal, setRefusal] = useState<Error>();

  /** Resolves to true when the input began a turn that ran to its end. */
  const send = async (input: ChatInput): Promise<boolean> => {
    const isRefused = !service && !input.attachments.every(isSendableImage);
    setRefusal(isRefused ? localizeBotError(botError('BOT_INVALID_ATTACHMENT')) : undefined);
    if (isRefused) return false;

    const submission = ++latestSubmission.current;
    const steers = chat.status === 'streaming';
    const clearReferences = picker.prepareReferenceClear(input.references ?? []);
    const clearExtras = () => {
      uploads.removeSent(input.attachments);
      clearReferences();
    };
    const clearText = () => setDraft((draft) => withoutStart(draft, input.text));
    if (steers) clearText();

    // A first question stays in the input until its session exists. Before that, nothing else would keep it.
    const isTaken = await owner.send(input, undefined, () => {
      clearText();
      clearExtras();
    });
    if (!owner.active) return false;
    if (!steers) return isTaken;
    if (isTaken) clearExtras();
    // A refused message is nowhere else, so it goes back in front of anything typed meanwhile.
    else if (submission === latestSubmission.current)
      setDraft((draft) => [input.text, draft].filter(Boolean).join('\n'));
    return false;
  };

  return {
    draft: conversation.draft ?? conversationDraft,
    onDraftChange: useStableCallback((text: string) => {
      if (conversation.draft === undefined) setDraft(text);
      conversation.onDraftChange?.(text);
    }),
    references: picker.references,
    attachmentProps: uploads.props,
    refusal,
    send,
    /** For another session. The text stays, since it may have been written for that one. */
    reset() {
      uploads.clear();
      picker.clearReferences();
    },
  };
}

/** Removes a sent text from the draft, and leaves what was typed behind it meanwhile. */
function withoutStart(draft: string, sent: string): string {
  const [text, start] = [draft.trimStart(), sent.trimStart()];
  return text.startsWith(start) ? text.slice(start.length).trimStart() : draft;
}
