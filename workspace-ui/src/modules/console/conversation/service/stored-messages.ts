/*
 * Converts messages between the server's stored form and the form the chat displays, in both
 * directions. Loading tolerates unknown roles, statuses and part types, and works out again what
 * is not stored, such as activity groups and the memory outcome of tools. Saving keeps only the
 * parts that the server takes. Two messages are compared by role, turn and time, because their ids
 * may differ.
 */
import {
  numberOrNothing,
  type PlainObject,
  recordOrEmpty,
  textOrNothing,
} from '@ui-base/records/plain-object';
import type {
  HalvetBotMessage,
  HalvetBotPart,
  ToolPart,
  ToolPartStatus,
} from '@workspace-ui/components/halvet-bot/model/bot-message';
import type { StoredMessage } from '@workspace-ui/server/sessions';
import { classifyToolResult } from './classify-tool-result';
import { tasksOfResult } from './tasks-of-part';

const TOOL_STATUSES: readonly ToolPartStatus[] = ['pending', 'running', 'completed', 'error'];

export function convertStoredMessage(record: StoredMessage): HalvetBotMessage {
  const { id } = record;
  // Any role other than these two is shown as the assistant's.
  const role = record.role === 'user' || record.role === 'system' ? record.role : 'assistant';
  // A record without a list of parts is read as a single text made from its `content`.
  const stored = Array.isArray(record.parts) ? record.parts : [{ type: 'text', text: record.content }];
  // Unknown parts are dropped before the grouping, so one that lies between two tool calls does
  // not split their group.
  const parts = groupActivity(id, stored.map(recordOrEmpty).flatMap(convertStoredPart));
  return {
    id,
    role,
    turnId: textOrNothing(record.turn_id) || id,
    createdAt: textOrNothing(record.created_at),
    interrupted: (role === 'assistant' && record.interrupted === true) || undefined,
    parts: parts.map((part) =>
      role === 'user' && part.type === 'text' ? { ...part, format: 'plain' } : part,
    ),
  };
}

/** Compares what the client gave a message. The id is the server's own. */
export const isSameMessage = (a: HalvetBotMessage, b: HalvetBotMessage): boolean =>
  a.role === b.role && a.turnId === b.turnId && timeOf(a) === timeOf(b);

/**
 * Gives NaN without a valid time. NaN equals nothing, not even itself, so `isSameMessage` never
 * matches messages that lack one.
 */
export const timeOf = ({ createdAt }: HalvetBotMessage): number => Date.parse(createdAt ?? '');

/** Returns the body that saves a message, or undefined if none of its parts is stored. */
export function toStoredMessage({ role, parts, turnId, createdAt, interrupted }: HalvetBotMessage) {
  const storedParts = parts.flatMap(toStoredPart);
  // A message that holds only reasoning ends here, and `saveMessage` then sends nothing.
  if (storedParts.length === 0) return undefined;
  return {
    role,
    parts: storedParts,
    turn_id: turnId,
    created_at: createdAt,
    interrupted: role === 'assistant' ? interrupted : undefined,
    message_kind: role === 'user' ? 'user_query' : 'assistant_step',
  };
}

/**
 * Returns a list so that `flatMap` can drop a part of an unknown type through an empty one.
 */
function convertStoredPart(part: PlainObject): HalvetBotPart[] {
  switch (part.type) {
    case 'text':
      return [{ type: 'text', text: textOrNothing(part.text) ?? '' }];
    case 'reasoning':
      // Stored reasoning is over by definition, so it is never marked as running.
      return [{ type: 'reasoning', text: textOrNothing(part.reasoning) ?? '', running: false }];
    case 'context': {
      const contextType = textOrNothing(part.context_type);
      return [
        { type: 'context', uri: String(part.uri ?? ''), contextType, abstract: textOrNothing(part.abstract) },
      ];
    }
    case 'image_url': {
      const { url, detail } = recordOrEmpty(part.image_url);
      return [{ type: 'image', src: textOrNothing(url) ?? '', detail: textOrNothing(detail) }];
    }
    case 'tool':
      return [convertStoredTool(part)];
    default:
      return [];
  }
}

function convertStoredTool(part: PlainObject): ToolPart {
  const name = String(part.tool_name ?? '');
  const output = part.tool_output;
  // A missing or unknown status counts as completed, so that an old call doesn't appear to be
  // running forever.
  const status = TOOL_STATUSES.find((known) => known === part.tool_status) ?? 'completed';
  // Whether a tool wrote to memory is not saved with the part, so it is derived again from the
  // name and the stored output. This is why the stream keeps the whole result of a memory tool.
  const result = classifyToolResult({ name, output, isError: status === 'error' });
  return {
    type: 'tool',
    id: String(part.tool_id ?? ''),
    name,
    status,
    input: part.tool_input,
    output,
    durationMs: numberOrNothing(part.duration_ms),
    memoryWritten: result.written || undefined,
    tasks: status === 'error' ? [] : tasksOfResult(name, output, result),
  };
}

/** Gives each run of reasoning and tool parts its own group id. */
function groupActivity(messageId: string, parts: HalvetBotPart[]): HalvetBotPart[] {
  // For the parts text, reasoning, tool, text, tool of message `m`, the first two activity parts
  // get `m:activity:0` and the last one `m:activity:1`.
  let count = 0;
  let groupId: string | undefined;
  return parts.map((part) => {
    if (part.type !== 'reasoning' && part.type !== 'tool') {
      // Any other part ends the run, so the next activity part opens a new group.
      groupId = undefined;
      return part;
    }
    // The count goes up only when a group opens, because `??=` skips its right side while an id is
    // set.
    groupId ??= `${messageId}:activity:${count++}`;
    return { ...part, groupId };
  });
}

/**
 * The reverse of `convertStoredPart`. Field names must agree in both, or a saved part would come
 * back empty. The group id is left out, as loading assigns it anew.
 */
function toStoredPart(part: HalvetBotPart): PlainObject[] {
  switch (part.type) {
    case 'text':
      return [{ type: 'text', text: part.text }];
    case 'image':
      return [{ type: 'image_url', image_url: { url: part.src, detail: part.detail } }];
    case 'context':
      return [{ type: 'context', uri: part.uri, context_type: part.contextType, abstract: part.abstract }];
    case 'tool':
      return [
        {
          type: 'tool',
          tool_id: part.id,
          tool_name: part.name,
          tool_status: part.status,
          tool_input: part.input,
          tool_output: part.output,
          duration_ms: part.durationMs,
        },
      ];
    // The server takes none of these. A new kind must be added here or above, or this doesn't compile.
    case 'reasoning':
    case 'tool_result':
    case 'iteration':
    case 'attachment':
      return [];
  }
}
