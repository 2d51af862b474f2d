import type { CompileConfigRecord, CompileRunRecord } from '@workspace-ui/server/compile-records';
import type { ImportTaskRecord } from '../model/import-task-record';

export const compileConfig = (fields: Partial<CompileConfigRecord> = {}): CompileConfigRecord => ({
  compileName: 'handbook',
  sources: ['halvet://resources/handbook'],
  toUri: 'halvet://resources/wiki',
  skillUri: 'halvet://agent/skills/llm-wiki',
  instruction: null,
  modelName: null,
  autoUpdate: false,
  schedule: null,
  firstTaskCreatedAtSeconds: 1000,
  lastRunAtSeconds: null,
  lastTriggeredSlot: null,
  nextTriggeredSlot: null,
  ...fields,
});

export const compileRun = (fields: Partial<CompileRunRecord> = {}): CompileRunRecord => ({
  taskId: 'run-1',
  status: 'completed',
  createdAtSeconds: Math.floor(Date.now() / 1000),
  startedAtSeconds: null,
  finishedAtSeconds: null,
  error: null,
  params: null,
  changes: null,
  completionStatus: null,
  meta: null,
  ...fields,
});

export const importTask = (fields: Partial<ImportTaskRecord> = {}): ImportTaskRecord => ({
  id: fields.name ?? 'watch-1',
  taskId: fields.name ?? 'watch-1',
  name: 'timetable',
  sourceUrl: 'https://ferries.example/timetable',
  sourceType: 'url',
  resourceKind: 'folder',
  targetUri: 'halvet://resources/timetable',
  isActive: true,
  watchInterval: 1440,
  lastExecutionStatus: 'empty',
  ...fields,
});
