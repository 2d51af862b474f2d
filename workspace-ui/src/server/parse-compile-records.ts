import { isPlainObject, type PlainObject, recordOrEmpty, textOrEmpty } from '@ui-base/records/plain-object';
import type {
  CompilationListItem,
  CompileConfigRecord,
  CompileRunMeta,
  CompileRunOutput,
  CompileRunParams,
  CompileRunRecord,
  CompileRuntimeTask,
  CompileSchedule,
  SnapshotPerson,
  SnapshotVersionRecord,
} from './compile-records';
import { normalizeTimestamp } from './normalize-timestamp';
import {
  filledText,
  numberOrNull,
  recordOrNull,
  requireRecord,
  requireText,
  textOrNull,
  textsOrNull,
} from './response-fields';

export function parseCompileConfig(value: unknown): CompileConfigRecord {
  const config = requireRecord(value, 'compile configuration');
  const { model_name, ...additionalArgs } = recordOrEmpty(config.args);
  return {
    compileName: textOrEmpty(config.compile_name),
    ownerUserId: filledText(config.owner_user_id),
    executorUserId: filledText(config.executor_user_id),
    sources: textsOrNull(config.from) ?? [],
    // A body without a target is a bare confirmation, not a configuration.
    toUri: requireText(config.to, 'compile configuration'),
    skillUri: textOrEmpty(config.skill),
    instruction: textOrNull(config.instruction),
    modelName: textOrNull(model_name),
    additionalArgs,
    autoUpdate: config.auto_update === true,
    schedule: scheduleOf(config.update_schedule),
    firstTaskCreatedAtSeconds: numberOrNull(config.task_first_create_time),
    lastRunAtSeconds: numberOrNull(config.last_run_time),
    lastTriggeredSlot: normalizeTimestamp(config.last_triggered_slot) ?? null,
    nextTriggeredSlot: normalizeTimestamp(config.next_triggered_slot) ?? null,
  };
}

export function parseListedConfig(value: unknown): CompilationListItem {
  const config = parseCompileConfig(value);
  return {
    name: config.compileName,
    ownerUserId: config.ownerUserId,
    executorUserId: config.executorUserId,
    updatedBy: filledText(recordOrEmpty(value).updated_by),
    toUri: config.toUri,
    skillUri: config.skillUri,
    autoUpdate: config.autoUpdate,
    schedule: config.schedule ?? undefined,
    createdAtSeconds: config.firstTaskCreatedAtSeconds ?? undefined,
    updatedAtSeconds: config.lastRunAtSeconds ?? undefined,
  };
}

export function parseCompileRun(value: unknown): CompileRunRecord {
  const run = requireRecord(value, 'compile run');
  const result = recordOrNull(run.result);
  return {
    taskId: requireText(run.task_id, 'id of the run'),
    status: textOrEmpty(run.status),
    createdAtSeconds: numberOrNull(run.created_at) ?? 0,
    startedAtSeconds: numberOrNull(run.started_at),
    finishedAtSeconds: numberOrNull(run.finished_at),
    error: textOrNull(run.error),
    params: isPlainObject(run.params) ? runParamsOf(run.params) : null,
    changes: result && {
      created: numberOrNull(result.created) ?? 0,
      updated: numberOrNull(result.updated) ?? 0,
      deleted: numberOrNull(result.deleted) ?? 0,
    },
    completionStatus: textOrNull(result?.completion_status),
    meta: isPlainObject(run.meta) ? runMetaOf(run.meta) : null,
  };
}

export function parseRunOutput(value: unknown): CompileRunOutput {
  const output = recordOrEmpty(value);
  return {
    uri: requireText(output.uri, 'URI of the output'),
    snapshotId: textOrEmpty(output.snapshot_id),
    changeType: textOrEmpty(output.change_type),
    latestSnapshotId: textOrNull(output.latest_snapshot_id),
  };
}

export function parseRuntimeTask(value: unknown): CompileRuntimeTask {
  const task = requireRecord(value, 'task');
  return {
    taskId: textOrEmpty(task.task_id),
    taskType: filledText(task.task_type) ?? 'compile',
    status: requireText(task.status, 'status of the task'),
    stage: textOrNull(task.stage),
    error: textOrNull(task.error),
    result: recordOrNull(task.result),
    meta: recordOrNull(task.meta),
  };
}

export function parseSnapshotVersion(value: unknown): SnapshotVersionRecord {
  const version = recordOrEmpty(value);
  return {
    commitId: requireText(version.oid, 'id of the version'),
    parents: textsOrNull(version.parents) ?? [],
    message: textOrEmpty(version.message),
    author: personOf(recordOrEmpty(version.author)),
    committer: personOf(recordOrEmpty(version.committer)),
  };
}

/** Keeps every field, since a schedule of an unknown kind is saved back as it came. */
const scheduleOf = (value: unknown) => recordOrNull(value) as CompileSchedule | null;

const runParamsOf = (params: PlainObject): CompileRunParams => ({
  sources: textsOrNull(params.from),
  toUri: textOrNull(params.to),
  skillUri: textOrNull(params.skill),
  instruction: textOrNull(params.instruction),
  modelName: textOrNull(recordOrEmpty(params.args).model_name),
  autoUpdate: typeof params.auto_update === 'boolean' ? params.auto_update : null,
  schedule: scheduleOf(params.update_schedule),
});

const runMetaOf = (meta: PlainObject): CompileRunMeta => ({
  trigger: textOrNull(meta.trigger),
  mode: textOrNull(meta.mode),
  baseSnapshotId: textOrNull(meta.base_snapshot),
  startSnapshotId: textOrNull(meta.start_snapshot),
  finishSnapshotId: textOrNull(meta.finish_snapshot),
  skillSnapshotId: textOrNull(meta.skill_snapshot_id),
  noopReason: textOrNull(meta.noop_reason),
});

const personOf = (person: PlainObject): SnapshotPerson => ({
  name: textOrEmpty(person.name),
  email: textOrEmpty(person.email),
  timeSeconds: Number(person.time_seconds),
  tzOffsetSeconds: numberOrNull(person.tz_offset_seconds) ?? 0,
});
