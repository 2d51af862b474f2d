import type { CompileConfigRecord, CompileRunRecord } from '../model/compile-records';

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
