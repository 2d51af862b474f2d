/*
 * Checks skills and installs them from an upload or from data in the body. Installing happens
 * within the call itself; the task started afterwards gives clients the same progress interface
 * that other additions have.
 */
import { booleanField, textField } from '@shared/untyped-input';
import { ok } from '../http/answer';
import { bodyFields, required } from '../http/call';
import { post } from '../http/route';
import { installSkill, skillFiles, validateSkill } from '../state/skills';
import type { State } from '../state/state';
import type { RestRoute } from './rest-call';

const OWN_SKILLS = 'halvet://~/skills';

export function skillRoutes({ tasks, uploads }: State): RestRoute[] {
  return [
    post('/api/v1/skills/validate', (call) => ok(validateSkill(required(bodyFields(call).data, 'data')))),
    post('/api/v1/skills', async (call) => {
      const body = bodyFields(call);
      const upload = textField(body, 'temp_file_id');
      // An upload takes precedence, and data is then ignored.
      const skill = skillFiles(upload ? { upload: uploads.get(upload) } : { data: body.data });
      // An empty target_uri also falls back to the caller's own folder.
      const target = call.files.locate(textField(body, 'target_uri') || OWN_SKILLS);
      const uri = installSkill(call.files, skill, target);
      // The files are already in place here, so a failed installation throws before any task
      // exists. The work merely reports the address.
      const task = tasks.start({
        owner: call.user,
        type: 'add_skill',
        resource: uri,
        work: () => ({ root_uri: uri, uri }),
      });
      const { status } = booleanField(body, 'wait') ? await tasks.finished(task, call.signal) : task;
      return ok({ root_uri: uri, uri, task_id: task.task_id, status });
    }),
  ];
}
