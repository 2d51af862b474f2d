import { isPlainObject, recordOrEmpty } from '@ui-base/records/plain-object';
import { ApiPathBuilders, ApiPaths } from '@workspace-ui/client/api-paths';
import { parseJsonBody } from '@workspace-ui/client/response-body';
import type { ArgumentSpec, ParsedArguments } from '../grammar/argument-spec';
import { CommandError } from '../grammar/command-error';
import type { CommandSpec } from './command-spec';
import { countGiven, HIDDEN_TELEMETRY, pathWithId, splitAtCommas } from './shared-arguments';

const SESSION_ID: ArgumentSpec = { name: 'session-id', valueKey: 'session_id' };
const EVENT_TAGS: ArgumentSpec = { name: 'event-tags', valueKey: 'event_tags', placeholder: 'key=value' };
const NO_EVENT_TAGS: ArgumentSpec = { name: 'no-event-tags', valueKey: 'no_event_tags', kind: 'boolean' };
const AUTO_COMMIT_FLAGS: ArgumentSpec[] = [
  { name: 'auto-commit-policy-json', valueKey: 'auto_commit_policy', kind: 'json-object' },
  { name: 'no-auto-commit', valueKey: 'no_auto_commit', kind: 'boolean' },
];
const ROLE: ArgumentSpec = { name: 'role', required: true };
const CONTENT: ArgumentSpec = { name: 'content', placeholder: 'text' };
const PEER_ID: ArgumentSpec = { name: 'peer-id', valueKey: 'peer_id' };

const sessionPath = (build: (id: string) => string, id: unknown) => pathWithId(build, 'session-id', id);

export const SESSION_COMMANDS: CommandSpec[] = [
  {
    name: 'session new',
    skeleton: 'write',
    flags: [
      { ...SESSION_ID, aliases: ['--sessionid', '--id'] },
      EVENT_TAGS,
      ...AUTO_COMMIT_FLAGS,
      { name: 'memory-policy', valueKey: 'memory_policy', kind: 'json-object', hidden: true },
      HIDDEN_TELEMETRY,
    ],
    request(args) {
      const { session_id, memory_policy, telemetry } = args;
      const body = { session_id, ...memorySettings(args), memory_policy, telemetry };
      return { method: 'POST', path: ApiPaths.sessions, body };
    },
  },
  { name: 'session list', skeleton: 'status', request: () => ({ method: 'GET', path: ApiPaths.sessions }) },
  {
    name: 'session get',
    skeleton: 'status',
    positional: [SESSION_ID],
    request: ({ session_id }) => ({ method: 'GET', path: sessionPath(ApiPathBuilders.session, session_id) }),
  },
  {
    name: 'session delete',
    skeleton: 'write',
    positional: [SESSION_ID],
    request: ({ session_id }) => ({
      method: 'DELETE',
      path: sessionPath(ApiPathBuilders.session, session_id),
    }),
  },
  {
    name: 'session get-session-context',
    skeleton: 'status',
    positional: [SESSION_ID],
    flags: [
      {
        name: 'token-budget',
        valueKey: 'token_budget',
        kind: 'integer',
        defaultValue: 128_000,
        placeholder: 'tokens',
      },
    ],
    request: ({ session_id, ...query }) => ({
      method: 'GET',
      path: sessionPath(ApiPathBuilders.sessionContext, session_id),
      query,
    }),
  },
  {
    name: 'session get-session-archive',
    skeleton: 'status',
    positional: [SESSION_ID, { name: 'archive-id', valueKey: 'archiveId' }],
    request({ session_id, archiveId }) {
      // Check the session id by itself first, so that an error names the right argument.
      sessionPath(ApiPathBuilders.session, session_id);
      const build = (id: string) => ApiPathBuilders.sessionArchive(String(session_id), id);
      return { method: 'GET', path: pathWithId(build, 'archive-id', archiveId) };
    },
  },
  {
    name: 'session add-message',
    skeleton: 'write',
    positional: [SESSION_ID],
    flags: [
      ROLE,
      CONTENT,
      PEER_ID,
      { name: 'parts', kind: 'json-array' },
      { name: 'created-at', valueKey: 'created_at' },
      HIDDEN_TELEMETRY,
    ],
    preferredFlags: [ROLE, { ...CONTENT, required: true }, PEER_ID],
    request({ session_id, ...body }) {
      if (!countGiven(body.content, body.parts)) throw new CommandError('missingArgument', '--content');
      return { method: 'POST', path: sessionPath(ApiPathBuilders.sessionMessages, session_id), body };
    },
  },
  {
    name: 'session add-messages',
    skeleton: 'write',
    positional: [SESSION_ID, { name: 'messages-json', valueKey: 'json', optional: true }],
    preferredPositional: [SESSION_ID, { name: 'messages-json' }],
    flags: [{ name: 'messages', hidden: true }, HIDDEN_TELEMETRY],
    request({ session_id, json, messages, telemetry }) {
      const sources = countGiven(json, messages);
      if (sources !== 1)
        throw new CommandError(sources ? 'duplicateArgument' : 'missingArgument', '<messages-json>');
      const body = { messages: parseMessagesJson(String(json ?? messages)), telemetry };
      return { method: 'POST', path: sessionPath(ApiPathBuilders.sessionMessagesBatch, session_id), body };
    },
  },
  {
    name: 'session commit',
    skeleton: 'write',
    positional: [SESSION_ID],
    flags: [
      EVENT_TAGS,
      NO_EVENT_TAGS,
      {
        name: 'keep-recent-count',
        valueKey: 'keep_recent_count',
        kind: 'integer',
        max: 10_000,
        hidden: true,
      },
      HIDDEN_TELEMETRY,
    ],
    request(args) {
      const { session_id, keep_recent_count, telemetry } = args;
      const tags = eventTags(args);
      const body = { extraction_metadata: tags && { event: { tags } }, keep_recent_count, telemetry };
      return { method: 'POST', path: sessionPath(ApiPathBuilders.sessionCommit, session_id), body };
    },
  },
  {
    name: 'session config set',
    skeleton: 'write',
    positional: [SESSION_ID],
    flags: [EVENT_TAGS, NO_EVENT_TAGS, ...AUTO_COMMIT_FLAGS],
    request(args) {
      const body = memorySettings(args);
      if (!countGiven(...Object.values(body))) {
        throw new CommandError(
          'missingArgument',
          '--event-tags / --no-event-tags / --auto-commit-policy-json / --no-auto-commit',
        );
      }
      return { method: 'PATCH', path: sessionPath(ApiPathBuilders.sessionConfig, args.session_id), body };
    },
  },
];

function memorySettings(args: ParsedArguments) {
  const { no_auto_commit, auto_commit_policy } = args;
  if (no_auto_commit && auto_commit_policy)
    throw new CommandError('invalidArgument', '--auto-commit-policy-json / --no-auto-commit');
  const tags = eventTags(args);
  return {
    memory_extraction_config: tags && { events: { tags } },
    auto_commit_policy: no_auto_commit ? null : auto_commit_policy,
  };
}

function eventTags({ event_tags, no_event_tags }: ParsedArguments): string[] | undefined {
  if (countGiven(event_tags, no_event_tags) > 1)
    throw new CommandError('invalidArgument', '--event-tags / --no-event-tags');
  return no_event_tags ? [] : splitAtCommas(event_tags);
}

/** Reads a list of messages or a single one. Any other text becomes one user message. */
function parseMessagesJson(text: string): unknown[] {
  const json = parseJsonBody(text);
  const isOneMessage = isPlainObject(json) && ('role' in json || 'content' in json);
  if (!Array.isArray(json) && !isOneMessage) return [{ role: 'user', content: text }];
  const messages = Array.isArray(json) ? json : [json];
  if (!messages.every(isMessage)) throw new CommandError('invalidArgument', '<messages-json>');
  return messages;
}

function isMessage(value: unknown): boolean {
  const { role, content, parts } = recordOrEmpty(value);
  return typeof role === 'string' && (typeof content === 'string' || Array.isArray(parts));
}
