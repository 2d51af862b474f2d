/*
 * Saves compile configurations, starts runs from them and reports those runs with their outputs.
 * Request bodies pass through readConfig, which fills in missing fields, before compile saves or
 * runs them. Run lookups go through runsOf and runOf, so they need both the user and a compile
 * name. Stored run records are reshaped by shownRun before they leave, and lists are cut into
 * pages by cursor.
 */
import { type Fields, fieldsOf, isRecord, textField, textListField } from '@shared/untyped-input';
import { ok } from '../http/answer';
import { bodyFields, header, required } from '../http/call';
import { pageByCursor } from '../http/cursor';
import { missing } from '../http/refusal';
import { get, post } from '../http/route';
import { type CompileConfig, EXAMPLE_SKILLS, type Output, type RunRecord } from '../state/compile';
import type { Schedule } from '../state/schedule';
import type { State } from '../state/state';
import type { RestCall, RestRoute } from './rest-call';

const DEFAULT_SKILL = `${EXAMPLE_SKILLS}/llm-wiki/SKILL.md`;

export function compileRoutes({ compile, tree }: State): RestRoute[] {
  const runsOf = ({ query, user }: RestCall) =>
    compile.runs(user, required(query.get('compile_name'), 'compile_name'));
  const runOf = (call: RestCall): RunRecord => {
    // The search covers the runs of this user under the given compile_name, so a valid run ID sent
    // with another name is reported as missing.
    const run = runsOf(call).find(({ task }) => task.task_id === call.params.id);
    if (!run) throw missing(`Run ${call.params.id}`);
    return run;
  };

  return [
    get('/api/v1/compile/configs', ({ query, user }) => {
      const { page, next_cursor } = pageByCursor(compile.configs(user), query);
      return ok({ configs: page, next_cursor });
    }),
    get('/api/v1/compile/config', ({ files, query, user }) => {
      const to = query.get('to');
      const name = query.get('compile_name') ?? undefined;
      return ok(compile.config(user, { name, to: to ? files.locate(to) : undefined }));
    }),
    post('/api/v1/compile/config/update', (call) =>
      ok(compile.save(call.files, readConfig(bodyFields(call)))),
    ),
    post('/api/v1/compile/create', (call) => {
      const body = bodyFields(call);
      // Here the two update settings arrive inside args and move to the top level: args
      // {auto_update: true, depth: 2} becomes auto_update true with args {depth: 2}. They are
      // spread after body, so if args lacks them, top-level values in the body are overridden too
      // and readConfig falls back to false and null.
      const { auto_update, update_schedule, ...args } = fieldsOf(body.args);
      return ok(compile.save(call.files, readConfig({ ...body, args, auto_update, update_schedule })));
    }),
    post('/api/v1/compile', (call) => {
      const body = bodyFields(call);
      const name = textField(body, 'compile_name');
      // A name selects a saved configuration, and the other body fields are then ignored. Without
      // one, the body itself is the configuration: its skill replaces the default because it is
      // spread later, and "to" doubles as the compile name because that is set last.
      const config = name
        ? compile.config(call.user, { name })
        : readConfig({ skill: DEFAULT_SKILL, ...body, compile_name: required(body.to, 'to') });
      const { task_id, status } = compile.run(call.files, config, undefined, header(call, 'idempotency-key'));
      return ok({ task_id, status });
    }),
    get('/api/v1/compile/runs', (call) => {
      const { page, next_cursor } = pageByCursor(runsOf(call), call.query);
      return ok({ runs: page.map(shownRun), next_cursor });
    }),
    get('/api/v1/compile/runs/:id', (call) => ok(shownRun(runOf(call)))),
    get('/api/v1/compile/runs/:id/outputs', (call) => {
      const { page, next_cursor } = pageByCursor(runOf(call).outputs, call.query);
      // Looked up at request time, so a later commit to the same URI changes the answer for an old
      // run. It is null if the history has nothing for the URI.
      const latest = ({ uri }: Output) => tree.history.latest(uri)?.commit.id ?? null;
      return ok({
        outputs: page.map((output) => ({ ...output, latest_snapshot_id: latest(output) })),
        next_cursor,
      });
    }),
  ];
}

function readConfig(body: Fields): CompileConfig {
  return {
    compile_name: textField(body, 'compile_name') ?? '',
    from: textListField(body, 'from'),
    to: textField(body, 'to') ?? '',
    skill: textField(body, 'skill') ?? '',
    instruction: textField(body, 'instruction') ?? null,
    args: isRecord(body.args) ? body.args : null,
    auto_update: body.auto_update === true,
    update_schedule: isRecord(body.update_schedule) ? (body.update_schedule as unknown as Schedule) : null,
  };
}

function shownRun({ task, config, trigger, outputs, emptySources }: RunRecord) {
  const { compile_name: _, ...params } = config;
  // The presence of processing_seconds marks the end of a task, and only then is updated_at the
  // finishing time. Before that, finished_at is null.
  const finished = task.processing_seconds !== undefined;
  // Outputs created, created and deleted give created 2, updated 0 and deleted 1. The counts
  // appear only once the task has a result.
  const count = (type: Output['change_type']) =>
    outputs.filter(({ change_type }) => change_type === type).length;
  // A run that is still going may have no outputs yet, so the reason for doing nothing is given
  // only after completion.
  const nothing = task.status === 'completed' && outputs.length === 0;
  return {
    task_id: task.task_id,
    status: task.stage === 'finalizing' && task.status === 'running' ? 'committing' : task.status,
    created_at: Math.floor(task.created_at),
    started_at: task.status === 'pending' ? null : Math.floor(task.created_at),
    finished_at: finished ? Math.floor(task.updated_at) : null,
    error: task.error,
    params,
    result: task.result && {
      created: count('created'),
      updated: count('updated'),
      deleted: count('deleted'),
    },
    meta: {
      trigger,
      mode: trigger === 'initial' ? 'full' : 'incremental',
      noop_reason: nothing ? (emptySources ? 'empty_sources' : 'no_changes') : undefined,
    },
  };
}
