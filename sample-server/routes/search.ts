/*
 * Answers searches over the files the caller can address: ranked search by words, grep by pattern
 * and glob by name. Each handler turns loosely typed body fields into a strict query, fills in
 * defaults and passes it to the search functions together with the caller's files. Addresses in
 * the body go through the caller's own lookup before they are used as scopes.
 */
import { booleanField, type Fields, numberField, textField, textListField } from '@shared/untyped-input';
import { ok } from '../http/answer';
import { bodyFields, required } from '../http/call';
import { post } from '../http/route';
import { findByWords, glob, grep, type Query } from '../state/search';
import { ROOT } from '../tree/address';
import type { UserFiles } from '../tree/user-files';
import type { RestCall, RestRoute } from './rest-call';

export function searchRoutes(): RestRoute[] {
  return [
    post('/api/v1/search/find', find),
    post('/api/v1/search/search', find),
    post('/api/v1/search/grep', (call) => {
      const body = bodyFields(call);
      // An absent or empty exclude_uri stays falsy and is passed on without being looked up as an
      // address.
      const exclude = textField(body, 'exclude_uri');
      const found = grep(call.files, {
        pattern: required(body.pattern, 'pattern'),
        scopes: scopesOf(call.files, body.uri),
        ignoreCase: booleanField(body, 'case_insensitive') ?? false,
        limit: numberField(body, 'node_limit') ?? 256,
        before: numberField(body, 'before_context') ?? 0,
        after: numberField(body, 'after_context') ?? 0,
        exclude: exclude && call.files.locate(exclude),
        tags: textListField(body, 'tags'),
      });
      return ok(found);
    }),
    post('/api/v1/search/glob', (call) => {
      const body = bodyFields(call);
      // Glob works in one scope, the first of the list. The default applies when the list comes
      // out empty, as for an empty array; an absent uri has already become ROOT in scopesOf.
      const [scope = ROOT] = scopesOf(call.files, body.uri);
      call.files.tree.node(scope);
      const pattern = required(body.pattern, 'pattern');
      const limit = numberField(body, 'node_limit') ?? 256;
      return ok({ matches: glob(call.files, scope, pattern, limit, textListField(body, 'tags')) });
    }),
  ];
}

/**
 * Serves both the find and the search path. Context mode returns one line of text per hit, ready
 * to paste into a prompt, instead of the grouped lists.
 */
function find(call: RestCall) {
  const body = bodyFields(call);
  const hits = findByWords(call.files, readQuery(call.files, body));
  if (body.mode === 'context') {
    return ok({ rendered: hits.map(({ uri, abstract }) => `- ${uri}: ${abstract}`).join('\n') });
  }
  // The groups keep the order of the hits. The total counts all hits, so one of a further type
  // would show up in the total but in no group.
  const ofType = (type: string) => hits.filter(({ context_type }) => context_type === type);
  return ok({
    memories: ofType('memory'),
    resources: ofType('resource'),
    skills: ofType('skill'),
    total: hits.length,
  });
}

function readQuery(files: UserFiles, body: Fields): Query {
  // Accepts one level or a list. An absent level becomes a list holding undefined, which the
  // filter for numbers below empties, so the query then carries no levels.
  const levels = Array.isArray(body.level) ? body.level : [body.level];
  return {
    text: textField(body, 'query') ?? '',
    scopes: scopesOf(files, body.target_uri),
    limit: numberField(body, 'limit') ?? 10,
    levels: levels.filter((level) => typeof level === 'number'),
    tags: textListField(body, 'tags'),
    contextTypes: textListField(body, 'context_type'),
    since: dateOf(body, 'since', '00:00:00.000'),
    until: dateOf(body, 'until', '23:59:59.999'),
    timeField: body.time_field === 'created_at' ? 'createdAt' : 'changedAt',
    threshold: numberField(body, 'score_threshold') ?? 0,
    readContent: booleanField(body, 'read_content') ?? false,
  };
}

/** Parses a date bound. A bare date covers the whole day. */
function dateOf(body: Fields, name: string, time: string): number | undefined {
  // The time is added in UTC, and only to a bare day: the same day as since and until spans
  // 86,399,999 ms. Text with a time of its own is parsed as it stands. Empty or unreadable text
  // yields undefined, which sets no bound.
  const text = textField(body, name);
  if (!text) return undefined;
  const parsed = Date.parse(/^\d{4}-\d\d-\d\d$/.test(text) ? `${text}T${time}Z` : text);
  return Number.isNaN(parsed) ? undefined : parsed;
}

/**
 * Null or undefined means the whole tree, and a single value becomes a list of one. Entries that
 * are not strings are dropped, so the result can be empty.
 */
function scopesOf(files: UserFiles, sent: unknown): string[] {
  const uris = Array.isArray(sent) ? sent : [sent ?? ROOT];
  return uris.filter((uri) => typeof uri === 'string').map((uri) => files.locate(uri));
}
