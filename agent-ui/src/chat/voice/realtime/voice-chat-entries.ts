/*
 * Folds the messages of a voice transcript into a chat's list of entries. An entry is found again
 * by its prefixed id, so a streaming message grows in place, and the list is copied rather than
 * changed.
 */
import type { RealtimeVoiceMessage } from './realtime-types';

interface VoiceChatMessage {
  role: string;
  content: string;
}

export interface VoiceChatEntry {
  id: string;
  message: VoiceChatMessage;
  status: string;
}

export type CreateMessage = (role: RealtimeVoiceMessage['role'], content: string) => VoiceChatMessage;

const plainMessage: CreateMessage = (role, content) => ({ role, content });

/** Adds or updates the chat entry of a transcript message. Returns the same list when nothing changes. */
export function mergeVoiceMessage(
  entries: VoiceChatEntry[],
  { id, role, text, status }: RealtimeVoiceMessage,
  idPrefix: string,
  createMessage = plainMessage,
): VoiceChatEntry[] {
  const finalStatus = role === 'user' ? 'local' : 'success';
  const entry = {
    id: `${idPrefix}-${id}`,
    message: createMessage(role, text),
    status: status === 'streaming' ? 'updating' : finalStatus,
  };
  const index = entries.findIndex((other) => other.id === entry.id);
  const old = entries[index];
  // A blank update keeps the text already shown: "Hello" followed by a final "" stays "Hello" and
  // only changes its status. A new message without text is not added until it has some.
  if (!entry.message.content.trim())
    entry.message = { ...entry.message, content: old?.message.content ?? '' };
  if (!old) return entry.message.content ? [...entries, entry] : entries;
  const isSame =
    old.status === entry.status &&
    old.message.role === entry.message.role &&
    old.message.content === entry.message.content;
  return isSame ? entries : entries.with(index, entry);
}
