/*
 * Takes content into the resource tree and hands it out again as archives. Bytes arrive in a
 * separate upload call, which returns an id that a later import or restore names, so the upload
 * has to come first. An import starts a background task and may also set an access list and a
 * watch on the address the task will fill. Pack routes work at once on the caller's files and
 * answer with a file or an address.
 */
import { booleanField, type Fields, numberField, textField, textListField } from '@shared/untyped-input';
import { file, ok } from '../http/answer';
import { bodyFields, required, uploadedFile } from '../http/call';
import { invalid } from '../http/refusal';
import { post } from '../http/route';
import { type Source, startImport } from '../state/imports';
import { exportPack, importPack, type OnConflict } from '../state/packs';
import type { State } from '../state/state';
import { homeOf, nameOf, parentOf, RESOURCES, ROOT } from '../tree/address';
import { readAcl } from './access';
import type { RestCall, RestRoute } from './rest-call';

export function resourceRoutes({ tasks, uploads, watches, rights }: State): RestRoute[] {
  // Import and restore differ only in the parent. Restore passes ROOT, the same base that backup
  // exports against, so the addresses in a backup line up again.
  const importArchive = (call: RestCall, parent: string) => {
    const body = bodyFields(call);
    const { content } = uploads.get(required(body.temp_file_id, 'temp_file_id'));
    return ok({ uri: importPack(call.files, content, parent, body.on_conflict as OnConflict) });
  };

  return [
    post('/api/v1/resources/temp_upload', async (call) =>
      ok({ temp_file_id: uploads.add(uploadedFile(call)) }),
    ),
    post('/api/v1/resources', async (call) => {
      const { files, user, signal } = call;
      const body = bodyFields(call);
      const target = {
        to: textField(body, 'to'),
        parent: textField(body, 'parent'),
        createParent: booleanField(body, 'create_parent'),
      };
      // The root address is known as soon as the import starts, before its task ends. The access
      // list and the watch below can therefore be attached without waiting.
      const { root_uri, task } = startImport(tasks, files, sourceOf(body), target, {
        tags: textListField(body, 'tags'),
        tagMode: textField(body, 'tag_mode'),
      });
      if (body.acl) rights.lists.set(root_uri, readAcl(body.acl));

      const path = textField(body, 'path');
      const interval = numberField(body, 'watch_interval') ?? 0;
      // Only an import by path can be watched. sourceOf has already refused a body that holds both
      // a path and an upload, and an interval that is absent or 0 means a single import.
      if (path && interval > 0) watches.add(user, path, root_uri, interval, textField(body, 'source_name'));

      // Without "wait" the answer carries the status the task has right now, and the client
      // follows it by task_id. The signal lets the waiting end with the call.
      const { status } = booleanField(body, 'wait') ? await tasks.finished(task, signal) : task;
      return ok({ root_uri, task_id: task.task_id, status });
    }),
    post('/api/v1/pack/export', (call) => {
      const uri = call.files.locate(required(bodyFields(call).uri, 'uri'));
      call.files.allow('read', uri);
      call.files.tree.node(uri);
      return file(exportPack(call.files, [uri], parentOf(uri)), `${nameOf(uri)}.kxpack`);
    }),
    post('/api/v1/pack/import', (call) => {
      const parent = call.files.locate(required(bodyFields(call).parent, 'parent'));
      return importArchive(call, call.files.target(parent));
    }),
    post('/api/v1/pack/backup', ({ files, user }) =>
      file(exportPack(files, [RESOURCES, homeOf(user)], ROOT), 'backup.kxpack'),
    ),
    post('/api/v1/pack/restore', (call) => importArchive(call, ROOT)),
  ];

  function sourceOf(body: Fields): Source {
    const id = textField(body, 'temp_file_id');
    const path = textField(body, 'path');
    // The negations turn both values into booleans, so the test is true when both are given or
    // neither is. An empty string counts as not given.
    if (!id === !path) throw invalid('An import needs either "temp_file_id" or "path"');
    return id ? { upload: uploads.get(id) } : { path: path! };
  }
}
