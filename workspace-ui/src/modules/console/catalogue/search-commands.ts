import { ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import type { ApiRequest } from '@workspace-ui/client/kx-client';
import type { ArgumentSpec, ParsedArguments } from '../grammar/argument-spec';
import { CommandError } from '../grammar/command-error';
import type { CommandSpec } from './command-spec';
import { countGiven, LEVEL_LIMIT, NODE_LIMIT, splitAtCommas, TAGS, URI } from './shared-arguments';

const QUERY: ArgumentSpec = { name: 'query', optional: true };
const IMAGE: ArgumentSpec = {
  name: 'image',
  aliases: ['--image-url', '--image_url'],
  valueKey: 'image_url',
  placeholder: 'url',
};
const LEVEL: ArgumentSpec = {
  name: 'level',
  alias: '-L',
  kind: 'integer-list',
  max: 2,
  placeholder: '0,1,2',
};
const SCOPE_FLAGS: ArgumentSpec[] = [
  {
    name: 'uri',
    alias: '-u',
    aliases: ['--target-uri', '--target_uri'],
    valueKey: 'target_uri',
    kind: 'uri-or-list',
    descriptionKey: 'search-target-uri',
  },
  { ...NODE_LIMIT, valueKey: 'limit', defaultValue: undefined, helpDefault: 10 },
  {
    name: 'threshold',
    alias: '-t',
    aliases: ['--score-threshold', '--score_threshold'],
    valueKey: 'score_threshold',
    kind: 'number',
    placeholder: 'score',
  },
];
const TIME_FLAGS: ArgumentSpec[] = [
  { name: 'after', aliases: ['--since'], valueKey: 'since', placeholder: 'time' },
  { name: 'before', aliases: ['--until'], valueKey: 'until', placeholder: 'time' },
];
const FILTER_FLAGS: ArgumentSpec[] = [
  { name: 'context-type', valueKey: 'context_type', placeholder: 'type' },
  TAGS,
  { name: 'read-content', valueKey: 'read_content', kind: 'boolean' },
  {
    name: 'events-time-decay-protection',
    aliases: ['--events_time_decay_protection'],
    valueKey: 'events_time_decay_protection',
    pattern: /^(0|\d+[mhd])$/,
    placeholder: 'duration',
  },
  { name: 'time-field', valueKey: 'time_field', choices: ['updated_at', 'created_at'] },
  { name: 'filter', kind: 'json-object', hidden: true },
  {
    name: 'include-provenance',
    aliases: ['--include_provenance'],
    valueKey: 'include_provenance',
    kind: 'boolean',
    hidden: true,
  },
];
const SEARCH_ROOT: ArgumentSpec = { ...URI, alias: '-u', descriptionKey: 'search-root-uri' };
const FIELDS: ArgumentSpec = { name: 'fields', alias: '-f' };

const REFUSED_IN_CONTEXT_MODE = {
  target_uri: '--uri',
  level: '--level',
  include_provenance: '--include-provenance',
};

export const SEARCH_COMMANDS: CommandSpec[] = [
  {
    name: 'find',
    skeleton: 'search',
    positional: [QUERY],
    flags: [IMAGE, ...SCOPE_FLAGS, LEVEL, ...TIME_FLAGS, ...FILTER_FLAGS],
    request: (args) => buildSearchRequest(ApiPaths.searchFind, args),
  },
  {
    name: 'search',
    skeleton: 'search',
    positional: [QUERY],
    flags: [
      IMAGE,
      { name: 'mode', choices: ['list', 'context'], placeholder: 'list|context', helpDefault: 'list' },
      {
        name: 'session-id',
        aliases: ['--session_id'],
        valueKey: 'session_id',
        placeholder: 'id',
        descriptionKey: 'search-session-id',
      },
      {
        name: 'search-type',
        valueKey: 'search_type',
        choices: ['semantic', 'keywords'],
        helpDefault: 'semantic',
      },
      ...SCOPE_FLAGS,
      ...TIME_FLAGS,
      LEVEL,
      ...FILTER_FLAGS,
    ],
    examples: [
      'kx search Quorindale --mode list --events-time-decay-protection 7d',
      'kx search Quorindale --mode context --session-id <session-id>',
    ],
    request: (args) => buildSearchRequest(ApiPaths.searchQuery, args),
  },
  {
    name: 'grep',
    skeleton: 'search',
    positional: [{ name: 'pattern', descriptionKey: 'grep-pattern' }],
    flags: [
      { ...SEARCH_ROOT, required: true, pattern: /^halvet:\/\/\/?[^/]/ },
      {
        name: 'ignore-case',
        alias: '-i',
        aliases: ['--case-insensitive', '--case_insensitive'],
        valueKey: 'case_insensitive',
        kind: 'boolean',
        defaultValue: false,
      },
      NODE_LIMIT,
      TAGS,
      FIELDS,
      { name: 'before-context', alias: '-b', valueKey: 'before_context', kind: 'integer', placeholder: 'n' },
      { name: 'after-context', alias: '-a', valueKey: 'after_context', kind: 'integer', placeholder: 'n' },
      { name: 'exclude-uri', alias: '-x', aliases: ['--exclude_uri'], valueKey: 'exclude_uri', kind: 'uri' },
      { ...LEVEL_LIMIT, defaultValue: 10 },
    ],
    request: (args) => buildGrepGlobRequest(ApiPaths.searchGrep, args),
  },
  {
    name: 'glob',
    skeleton: 'search',
    positional: [{ name: 'pattern', descriptionKey: 'glob-pattern' }],
    flags: [{ ...SEARCH_ROOT, defaultValue: ROOT_URI }, NODE_LIMIT, TAGS, FIELDS],
    request: (args) =>
      buildGrepGlobRequest(ApiPaths.searchGlob, { ...args, extra_fields: splitAtCommas(args.fields) }),
  },
];

function buildSearchRequest(path: string, args: ParsedArguments): ApiRequest {
  const { query = '', image_url, filter, since, until, context_type, tags } = args;
  const isContextMode = args.mode === 'context';
  const allowsFilterAlone = path === ApiPaths.searchFind || isContextMode;
  const hasFilter = countGiven(filter, since, until, context_type, tags) > 0;
  if (!String(query).trim() && !image_url && !(allowsFilterAlone && hasFilter)) {
    throw new CommandError('missingArgument', 'query / --image');
  }
  for (const [key, flag] of Object.entries(REFUSED_IN_CONTEXT_MODE)) {
    if (isContextMode && key in args) throw new CommandError('invalidArgument', `${flag} / --mode context`);
  }
  const body = { ...args, context_type: splitAtCommas(context_type), tags: splitAtCommas(tags) };
  return { method: 'POST', path, body };
}

function buildGrepGlobRequest(path: string, { tags, fields, ...options }: ParsedArguments): ApiRequest {
  const includesTags = tags !== undefined || splitAtCommas(fields)?.includes('tags');
  const body = { ...options, tags: splitAtCommas(tags), include_tags: includesTags || undefined };
  return { method: 'POST', path, body };
}
