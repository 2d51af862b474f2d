/*
 * Turns the arguments of a tool call into short texts for display: a one-line summary, chosen by
 * tool name, and a formatted copy of the arguments. The reads go through `argument`, which trims
 * and gives an empty text for a missing value, so the `||` chains can pass on to the next
 * candidate. The exported argument readers let the code that records memory changes use the same
 * names and priorities.
 */
import { type Fields, textField } from '@shared/untyped-input';

const SENT_TEXT_CHARS = 120;
const CONTENT_CHARS = 80;
const MAX_INPUT_ARGS_CHARS = 6000;

/** Summarises a tool call in one line. */
export function buildMcpCallSummary(toolName: string, args: Fields): string {
  const title = argument(args, 'title');
  switch (toolName) {
    case 'read_quorindale_session_context':
      return readContextSummary(args);
    case 'stay_silent':
      return argument(args, 'reason') || '保持沉默';
    case 'send_message':
    case 'reply_message':
      // Whitespace is collapsed before the cut, so ` two\n words ` becomes `two words` and line
      // breaks don't use up the limit.
      return argument(args, 'markdown', 'text').replace(/\s+/g, ' ').slice(0, SENT_TEXT_CHARS) || '发送消息';
    case 'react_to_message': {
      const emoji = argument(args, 'emoji');
      return emoji ? `表情回应 ${emoji}` : '添加表情回应';
    }
    case 'task_create':
      return title || '创建后台任务';
    case 'task_route':
    case 'task_stop':
    case 'task_list':
      return argument(args, 'task_id') || title || toolName;
    case 'list_chat_messages':
    case 'list_thread_messages':
      // Only a real number is shown. A limit of `'20'` gives the general text.
      return typeof args.limit === 'number' ? `最近 ${args.limit} 条` : '读取上下文消息';
    default:
      // Goes from the most telling argument to the least and ends with the tool's name, so an
      // unknown tool still gets a summary.
      return (
        argument(args, 'query') ||
        targetArgument(args) ||
        topicArgument(args) ||
        contentArgument(args).slice(0, CONTENT_CHARS) ||
        argument(args, 'reason') ||
        title ||
        toolName
      );
  }
}

export function targetArgument(args: Fields): string {
  return argument(args, 'uri', 'target_uri');
}

export function topicArgument(args: Fields): string {
  return argument(args, 'topic', 'name');
}

export function contentArgument(args: Fields): string {
  return argument(args, 'content', 'preference');
}

/**
 * Prefers the parsed arguments. The raw input serves when parsing gave no fields, as with a plain
 * command.
 */
export function formatArgsJson(args: Fields, rawInput?: string): string | undefined {
  const text = Object.keys(args).length > 0 ? JSON.stringify(args, null, 2) : rawInput?.trim();
  return text ? cutWithMark(text, MAX_INPUT_ARGS_CHARS) : undefined;
}

/**
 * The mark is added after the cut, so a shortened text is slightly longer than `maxChars`.
 */
export function cutWithMark(text: string, maxChars: number): string {
  return text.length > maxChars ? `${text.slice(0, maxChars)}\n…（已截断）` : text;
}

/**
 * An archive id wins over a query when both are given.
 */
function readContextSummary(args: Fields): string {
  const archive = argument(args, 'archive_id');
  if (archive) return `读取归档 ${archive}`;
  const query = argument(args, 'query');
  return query ? `检索历史：${query}` : '查看历史会话上下文';
}

/** Falls back to `otherName` only if `name` holds no text. */
function argument(args: Fields, name: string, otherName = name): string {
  // A blank value still counts as text: with `uri` set to a space, `target_uri` is not looked at
  // and the result is empty.
  return (textField(args, name) ?? textField(args, otherName) ?? '').trim();
}
