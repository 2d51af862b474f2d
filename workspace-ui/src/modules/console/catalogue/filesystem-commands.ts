import { ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import type { CommandContext } from '../files/command-context';
import { pickCommandFile } from '../files/upload-temp-file';
import type { ArgumentSpec } from '../grammar/argument-spec';
import { CommandError } from '../grammar/command-error';
import type { CommandSpec } from './command-spec';
import {
  countGiven,
  LEVEL_LIMIT,
  NODE_LIMIT,
  PROCESSING_MODE,
  TAG_MODE,
  TAGS,
  tagFields,
  URI,
  WAIT,
} from './shared-arguments';

const URI_OR_ID: ArgumentSpec = { name: 'uri', pattern: /^(halvet:\/\/.*|[\da-f]{32})$/is };
const SUMMARY_URI: ArgumentSpec = { ...URI, descriptionKey: 'summary-uri' };
const FROM_AND_TO: ArgumentSpec[] = [
  { name: 'from-uri', valueKey: 'from_uri', kind: 'uri' },
  { name: 'to-uri', valueKey: 'to_uri', kind: 'uri' },
];
const RECURSIVE: ArgumentSpec = { name: 'recursive', alias: '-r', kind: 'boolean', defaultValue: false };
const ALL: ArgumentSpec = {
  name: 'all',
  alias: '-a',
  aliases: ['--show-all-hidden', '--show_all_hidden'],
  valueKey: 'show_all_hidden',
  kind: 'boolean',
  defaultValue: false,
};
const ABS_LIMIT: ArgumentSpec = {
  name: 'abs-limit',
  alias: '-l',
  aliases: ['--abs_limit'],
  valueKey: 'abs_limit',
  kind: 'integer',
  defaultValue: 256,
  placeholder: 'n',
};
const LISTING_LIMIT: ArgumentSpec = { ...NODE_LIMIT, descriptionKey: 'fs-node-limit' };
const OFFSET: ArgumentSpec = { name: 'offset', kind: 'integer', hidden: true };
const ACL: ArgumentSpec = { name: 'acl', kind: 'json-object', placeholder: 'json' };

export const FILESYSTEM_COMMANDS: CommandSpec[] = [
  {
    name: 'ls',
    aliases: ['list'],
    skeleton: 'tree',
    positional: [{ ...URI, optional: true, defaultValue: ROOT_URI }],
    flags: [
      RECURSIVE,
      { name: 'simple', alias: '-s', kind: 'boolean', defaultValue: false },
      ALL,
      LISTING_LIMIT,
      ABS_LIMIT,
      OFFSET,
    ],
    request: (args) => ({ method: 'GET', path: ApiPaths.fsLs, query: { ...args, output: 'agent' } }),
  },
  {
    name: 'tree',
    skeleton: 'tree',
    positional: [URI],
    flags: [
      { ...LEVEL_LIMIT, min: 1, defaultValue: 3, descriptionKey: 'tree-level-limit' },
      LISTING_LIMIT,
      ALL,
      { ...ABS_LIMIT, defaultValue: 128 },
      OFFSET,
    ],
    examples: ['kx tree halvet://resources --node-limit 200', 'kx tree halvet://resources --level-limit 2'],
    request: (args) => ({ method: 'GET', path: ApiPaths.fsTree, query: { ...args, output: 'agent' } }),
  },
  {
    name: 'stat',
    skeleton: 'status',
    positional: [URI_OR_ID],
    request: (query) => ({ method: 'GET', path: ApiPaths.fsStat, query }),
  },
  {
    name: 'mkdir',
    skeleton: 'write',
    positional: [URI],
    flags: [{ name: 'description', placeholder: 'text' }, ACL],
    request: (body) => ({ method: 'POST', path: ApiPaths.fsMkdir, body }),
  },
  {
    name: 'rm',
    aliases: ['del', 'delete'],
    skeleton: 'write',
    positional: [URI],
    flags: [RECURSIVE, { ...WAIT, defaultValue: false, hidden: true }],
    request: (query) => ({ method: 'DELETE', path: ApiPaths.fsRm, query }),
  },
  {
    name: 'mv',
    aliases: ['rename'],
    skeleton: 'write',
    positional: FROM_AND_TO,
    async execute(body, { request, onMoved }) {
      const result = await request({ method: 'POST', path: ApiPaths.fsMv, body });
      onMoved?.(String(body.from_uri), String(body.to_uri));
      return result;
    },
  },
  {
    name: 'cp',
    skeleton: 'write',
    positional: FROM_AND_TO,
    flags: [RECURSIVE],
    request: (body) => ({ method: 'POST', path: ApiPaths.fsCp, body }),
  },
  {
    name: 'read',
    skeleton: 'resource',
    positional: [URI_OR_ID],
    flags: [OFFSET, { name: 'limit', kind: 'integer', min: -1, hidden: true }],
    request: (query) => ({ method: 'GET', path: ApiPaths.contentRead, query }),
  },
  {
    name: 'abstract',
    skeleton: 'resource',
    positional: [SUMMARY_URI],
    request: (query) => ({ method: 'GET', path: ApiPaths.contentAbstract, query }),
  },
  {
    name: 'overview',
    skeleton: 'resource',
    positional: [SUMMARY_URI],
    request: (query) => ({ method: 'GET', path: ApiPaths.contentOverview, query }),
  },
  {
    name: 'write',
    skeleton: 'write',
    positional: [URI],
    flags: [
      { name: 'content', placeholder: 'text', descriptionKey: 'write-content' },
      { name: 'from-file', valueKey: 'fromFile', placeholder: 'path' },
      { name: 'append', kind: 'boolean', defaultValue: false },
      {
        name: 'mode',
        choices: ['replace', 'append', 'create'],
        helpDefault: 'replace',
        placeholder: 'replace|append|create',
        descriptionKey: 'write-mode',
      },
      { ...WAIT, defaultValue: false },
      { name: 'use-snapshot', valueKey: 'use_snapshot', kind: 'boolean' },
      PROCESSING_MODE,
      { name: 'defer-processing', valueKey: 'defer_processing', kind: 'boolean' },
      TAGS,
      TAG_MODE,
      ACL,
    ],
    async execute({ content, fromFile, append, mode, wait, tags, tag_mode, ...options }, context) {
      const sources = countGiven(content, fromFile);
      if (sources > 1) throw new CommandError('duplicateArgument', '--content / --from-file');
      if (append && mode) throw new CommandError('invalidArgument', '--append / --mode');
      if (!sources) throw new CommandError('missingArgument', '--content / --from-file');
      const body = {
        ...options,
        ...tagFields(tags, tag_mode),
        content: content ?? (await readPickedText(context, String(fromFile))),
        mode: append ? 'append' : (mode ?? 'replace'),
        wait: wait || undefined,
      };
      return context.request({ method: 'POST', path: ApiPaths.contentWrite, body });
    },
  },
];

/** Decodes strictly: lenient decoding would overwrite the server's text with replacement characters. */
async function readPickedText(context: CommandContext, name: string): Promise<string> {
  const file = await pickCommandFile(context, name);
  const bytes = await file.arrayBuffer();
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    throw new CommandError('invalidArgument', `--from-file: ${file.name} (UTF-8)`);
  }
}
