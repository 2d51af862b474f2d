/*
 * Describes the console commands that move content between the server and local files. The
 * downloading commands hand a request to `downloadToFile`, whereas `import` and `restore` first
 * upload the picked file and then refer to it by its temporary id. In each command `file` is the
 * local side and is split off, and the remaining arguments go to the server under their value
 * keys.
 */
import { recordOrEmpty } from '@ui-base/records/plain-object';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import { PACK_EXTENSION } from '../files/command-context';
import { downloadToFile } from '../files/download-to-file';
import { uploadPickedFile } from '../files/upload-temp-file';
import type { ArgumentSpec } from '../grammar/argument-spec';
import type { CommandSpec } from './command-spec';
import { URI } from './shared-arguments';

/**
 * The key must stay `file`, because `export` and `backup` take the local name out of their
 * arguments by that key.
 */
const OUTPUT: ArgumentSpec = { name: 'output.kxpack', valueKey: 'file' };
const INCLUDE_VECTORS: ArgumentSpec = {
  name: 'include-vectors',
  valueKey: 'include_vectors',
  kind: 'boolean',
  defaultValue: false,
};
/**
 * Shared by `import` and `restore`. The value keys end up as body fields, so renaming one changes
 * both requests.
 */
const IMPORT_FLAGS: ArgumentSpec[] = [
  {
    name: 'on-conflict',
    valueKey: 'on_conflict',
    choices: ['fail', 'overwrite', 'skip'],
    defaultValue: 'fail',
    placeholder: 'policy',
  },
  {
    name: 'vector-mode',
    valueKey: 'vector_mode',
    choices: ['auto', 'recompute', 'require'],
    defaultValue: 'auto',
    placeholder: 'mode',
  },
];

export const TRANSFER_COMMANDS: CommandSpec[] = [
  {
    name: 'get',
    skeleton: 'resource',
    positional: [URI, { name: 'local-path', valueKey: 'file' }],
    // What remains after `file` is removed becomes the query, so the local path is not sent as a
    // parameter.
    execute: ({ file, ...query }, context) =>
      downloadToFile(context, { method: 'GET', path: ApiPaths.contentDownload, query }, String(file)),
  },
  {
    name: 'export',
    skeleton: 'resource',
    positional: [URI, OUTPUT],
    flags: [INCLUDE_VECTORS],
    execute: ({ file, ...body }, context) =>
      downloadToFile(
        context,
        { method: 'POST', path: ApiPaths.packExport, body },
        String(file),
        PACK_EXTENSION,
      ),
  },
  {
    name: 'backup',
    admin: true,
    skeleton: 'resource',
    positional: [OUTPUT],
    flags: [INCLUDE_VECTORS],
    // There is no URI argument here, so the body carries just `include_vectors`.
    execute: ({ file, ...body }, context) =>
      downloadToFile(
        context,
        { method: 'POST', path: ApiPaths.packBackup, body },
        String(file),
        PACK_EXTENSION,
      ),
  },
  {
    name: 'import',
    skeleton: 'write',
    positional: [
      { name: 'file.kxpack', valueKey: 'file' },
      { name: 'target-uri', valueKey: 'parent', kind: 'uri' },
    ],
    flags: IMPORT_FLAGS,
    async execute({ file, ...options }, context) {
      // The upload has to finish first, because the import request needs the id that it returns.
      // `parent` is used for the upload and also stays in `options`, so it reaches the import body
      // too.
      const temp_file_id = await uploadPickedFile(
        context,
        String(file),
        PACK_EXTENSION,
        String(options.parent),
      );
      const result = await context.request({
        method: 'POST',
        path: ApiPaths.packImport,
        body: { ...options, temp_file_id },
      });
      const { uri } = recordOrEmpty(result);
      // The host is told just when the result names a URI and the command was not aborted. The
      // callback runs inside a promise chain that is not awaited, so neither a throw nor a slow
      // callback holds back the result. A missing callback does no harm either, as
      // `then(undefined)` passes the value on.
      if (typeof uri === 'string' && !context.signal.aborted) {
        // The pack is imported, whatever goes wrong in the host's callback.
        Promise.resolve(uri)
          .then(context.onPackImported)
          .catch(() => {});
      }
      return result;
    },
  },
  {
    name: 'restore',
    admin: true,
    skeleton: 'write',
    positional: [{ name: 'backup.kxpack', valueKey: 'file' }],
    flags: IMPORT_FLAGS,
    async execute({ file, ...options }, context) {
      // Unlike `import`, this upload is given no parent URI, since a restore has no target
      // argument.
      const temp_file_id = await uploadPickedFile(context, String(file), PACK_EXTENSION);
      return context.request({
        method: 'POST',
        path: ApiPaths.packRestore,
        body: { ...options, temp_file_id },
      });
    },
  },
];
