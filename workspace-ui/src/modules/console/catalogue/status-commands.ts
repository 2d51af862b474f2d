/*
 * Describes the console commands that report on the server and its tasks, and the one that cancels
 * a task. The `request` functions turn parsed arguments into a method and a path, and send nothing
 * themselves. Commands on a single task pass its id through `pathWithId`, so a refused id fails
 * before a request exists.
 */
import { ApiPathBuilders, ApiPaths } from '@workspace-ui/client/api-paths';
import type { ArgumentSpec } from '../grammar/argument-spec';
import type { CommandSpec } from './command-spec';
import { pathWithId } from './shared-arguments';

/**
 * The value arrives as `id`, while error messages use the name `task-id`.
 */
const TASK_ID: ArgumentSpec = { name: 'task-id', valueKey: 'id' };

export const STATUS_COMMANDS: CommandSpec[] = [
  { name: 'health', skeleton: 'status', request: () => ({ method: 'GET', path: ApiPaths.health }) },
  { name: 'status', skeleton: 'status', request: () => ({ method: 'GET', path: ApiPaths.systemStatus }) },
  {
    name: 'task list',
    skeleton: 'status',
    flags: [
      { name: 'task-type', aliases: ['--task_type'], valueKey: 'task_type', placeholder: 'type' },
      { name: 'status', descriptionKey: 'task-status' },
      { name: 'resource-id', aliases: ['--resource_id'], valueKey: 'resource_id', hidden: true },
      { name: 'limit', kind: 'integer', min: 1, max: 200, hidden: true },
    ],
    examples: ['kx task list --status failed', 'kx task list --task-type add_resource'],
    // The parsed flags become the query unchanged, so a `valueKey` is also a parameter name:
    // `--task-type add_resource` gives `task_type`.
    request: (query) => ({ method: 'GET', path: ApiPaths.tasks, query }),
  },
  {
    name: 'task status',
    skeleton: 'status',
    positional: [TASK_ID],
    request: ({ id }) => ({ method: 'GET', path: pathWithId(ApiPathBuilders.task, TASK_ID.name, id) }),
  },
  {
    name: 'task cancel',
    skeleton: 'write',
    positional: [TASK_ID],
    request: ({ id }) => ({ method: 'POST', path: pathWithId(ApiPathBuilders.taskCancel, TASK_ID.name, id) }),
  },
];
