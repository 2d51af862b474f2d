/*
 * Turns the raw events of a reply into the typed events that the chat consumes, one at a time and
 * in order. A few variables carry state between events: the open tool calls, the last iteration
 * number and whether reasoning has come in pieces. An interrupt or a response ends the generator,
 * and an error event makes it throw. If the source ends before that, the generator finishes
 * without a closing event.
 */
import { isPlainObject, type PlainObject, recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { markFault } from '@workspace-ui/client/fault';
import type { SseEvent } from '@workspace-ui/client/kx-client';
import { parseJsonBody } from '@workspace-ui/client/response-body';
import type { ToolPart } from '@workspace-ui/components/halvet-bot/model/bot-message';
import type { BotStreamEvent, ToolResultEvent } from '../../options/bot-service';
import { botError } from './bot-errors';
import { classifyToolResult } from './classify-tool-result';
import { tasksOfResult } from './tasks-of-part';

/** Decodes the server's events up to the end of the reply. Throws the errors that the server reports. */
export async function* parseBotStream(events: AsyncIterable<SseEvent>): AsyncGenerator<BotStreamEvent> {
  // Makes tool ids unique across replies, since `callCount` starts at 0 for each one.
  const streamId = crypto.randomUUID();
  // Results carry no id, so each answers the oldest open call.
  const openCalls: ToolPart[] = [];
  let callCount = 0;
  let iteration = 0;
  let hasReasoningDeltas = false;

  for await (const { data: json } of events) {
    // Empty events and the `[DONE]` marker carry no JSON and would otherwise be refused as
    // invalid.
    if (!json || json === '[DONE]') continue;
    const { event, data } = parseEvent(json);
    const text = eventText(data);
    // There is no default case, so an event of an unknown name is passed over.
    switch (event) {
      case 'reasoning_delta':
        hasReasoningDeltas = true;
        yield { type: 'reasoning', text, delta: true };
        break;
      case 'reasoning':
        // The whole reasoning only repeats its deltas.
        if (!hasReasoningDeltas) yield { type: 'reasoning', text, delta: false };
        break;
      case 'content_delta':
        // Content, an iteration or a tool call closes the stretch of reasoning. Without the reset,
        // a later whole `reasoning` without deltas of its own would be lost.
        hasReasoningDeltas = false;
        yield { type: 'text', text, delta: true };
        break;
      case 'iteration':
        hasReasoningDeltas = false;
        // Takes the first number in the text, so `Iteration 3/50` gives 3. A text without digits
        // keeps the last number.
        iteration = Number(/\d+/.exec(text)?.[0] ?? iteration);
        yield { type: 'iteration', iteration };
        break;
      case 'tool_call': {
        hasReasoningDeltas = false;
        const part = parseToolCall(`native-tool-${streamId}-${callCount++}`, text);
        openCalls.push(part);
        yield { type: 'tool', part };
        break;
      }
      case 'tool_result': {
        const call = openCalls.shift();
        // A result with no open call has nothing to attach to and is dropped.
        if (call) yield toolResultEvent(call, data);
        break;
      }
      case 'interrupt':
        yield { type: 'interrupted' };
        return;
      case 'response':
        // A failed reply can also arrive as a response, so its error is thrown here and never
        // shown as a finished answer.
        if (isPlainObject(data) && 'error' in data) throw serverError(eventText(data.error));
        yield { type: 'complete', text };
        return;
      case 'error':
        throw serverError(text);
    }
  }
}

function parseEvent(json: string): PlainObject {
  const value = parseJsonBody(json);
  // Bare values such as `5`, as well as text that isn't JSON, can't name an event.
  if (typeof value !== 'object' || value === null) throw botError('BOT_INVALID_EVENT');
  return recordOrEmpty(value);
}

/**
 * Picks the first text it finds: the value itself, its `content`, then its `message`. Anything
 * else is shown as JSON, so `{ q: 1 }` becomes `{"q":1}`.
 */
function eventText(value: unknown): string {
  if (value === undefined || value === null) return '';
  const { content, message } = recordOrEmpty(value);
  return textOrNothing(value) ?? textOrNothing(content) ?? textOrNothing(message) ?? JSON.stringify(value);
}

/** Reads a call of the form `name(arguments)`. */
function parseToolCall(id: string, text: string): ToolPart {
  // The first bracket splits the text, so arguments may contain brackets. The last character is
  // taken as the closing one: `search({"q":1})` gives `search` and `{"q":1}`.
  const open = text.indexOf('(');
  const name = open > 0 ? text.slice(0, open) : text;
  const raw = open > 0 ? text.slice(open + 1, -1) : '';
  // Arguments that aren't JSON are kept under `raw`, and an empty pair of brackets leaves the
  // input undefined.
  const input = raw ? (parseJsonBody(raw) ?? { raw }) : undefined;
  return { type: 'tool', id, name, input, status: 'running' };
}

function toolResultEvent({ id, name }: ToolPart, value: unknown): ToolResultEvent {
  const text = eventText(value);
  // The word boundary keeps a text such as `errors: 0` from counting as an error.
  const isError = /^error\b/i.test(text) || Boolean(recordOrEmpty(value).error);
  const result = classifyToolResult({ name, output: value, isError });
  // A memory tool keeps its whole result, because it is classified again when the history is loaded.
  const keepsWhole = isPlainObject(value) && (result.written || result.taskId || result.failed);
  return {
    type: 'tool-result',
    id,
    output: keepsWhole ? JSON.stringify(value) : text,
    tasks: isError ? [] : tasksOfResult(name, value, result),
    isError: isError || result.failed === true,
    memoryWritten: result.written || undefined,
  };
}

/**
 * Marks the error as a business fault, which tells a refusal by the server from a defect in the
 * client.
 */
const serverError = (message: string): Error => markFault(new Error(message), 'business');
