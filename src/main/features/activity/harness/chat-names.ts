import { type Fields, fieldsOf } from '@shared/untyped-input';
import type { ChatSourceRow, JournalRow } from './bundle';

/** The label for a sender without a name. */
export const UNKNOWN_SENDER = '用户';

const DIRECT_CHATS: ReadonlySet<string> = new Set(['p2p', 'dm', 'direct']);

const OPAQUE_ID_FORMS = [
  /^(?:oc|ou|on|om|cli)_[A-Za-z0-9_-]{6,}$/,
  /@im\.wechat$/i,
  // Without a digit, it may be a word.
  /^o(?=.*\d)[0-9a-zA-Z]{8,}$/,
  /^(?=.*\d)[a-z0-9]{16,}$/i,
];

/** `attachedFrom` is the sender as the memory attachment names them. */
export function extractSenderName(
  row: Pick<JournalRow, 'actor'>,
  detail: Fields,
  attachedFrom: string,
): string {
  const { senderName } = fieldsOf(detail.event);
  const names = [senderName, detail.from, attachedFrom, row.actor];
  return names.map(nameIn).find(Boolean) ?? UNKNOWN_SENDER;
}

export function resolveChatLabel(
  chatId: string,
  source: ChatSourceRow | undefined,
  chatType: string,
  senderName: string,
): string {
  const name = nameIn(source?.name);
  if (name) return name;
  const sender = senderName === UNKNOWN_SENDER ? '' : nameIn(senderName);
  if (/@im\.wechat$/i.test(chatId)) return sender ? `${sender}（微信）` : '微信对话';
  const type = (chatType || source?.chat_type || '').toLowerCase();
  if (DIRECT_CHATS.has(type)) return sender ? `${sender}（私聊）` : '私聊对话';
  if (type === 'doc_comment') return '文档评论';
  if (type === 'group') return '群聊对话';
  return sender || 'Hollowmere 对话';
}

/** Whether a value is a channel's own id, which is never shown as a name. */
export function isOpaqueChannelId(value: string): boolean {
  const id = value.trim();
  return OPAQUE_ID_FORMS.some((form) => form.test(id));
}

/** Channels sometimes put an opaque id in the name field. */
function nameIn(value: unknown): string {
  const name = typeof value === 'string' ? value.trim() : '';
  return isOpaqueChannelId(name) ? '' : name;
}
