import { type PlainObject, recordOrEmpty, textOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { filledText, numberOrNull } from '@workspace-ui/server/response-fields';
import type { ImportTaskRecord } from '../model/import-task-record';
import { gitPlatformOf, importSourceKind } from './import-source-kind';
import { type NaiveTimestampOptions, withLocalOffset } from './naive-timestamps';

const RESOURCE_TAG_LABELS = new Map([
  ['merrow_project_all_issues', '全部缺陷'],
  ['merrow_project_all_stories', '全部需求'],
  ['merrow_project_issues', '缺陷'],
  ['merrow_project_stories', '需求'],
]);

const ACTIVE_STATUSES = ['pending', 'running', 'cancelling'];

/** Reads a watch of the server as an import task. */
export function normalizeImportTask(watch: PlainObject, times: NaiveTimestampOptions = {}): ImportTaskRecord {
  const processor = recordOrEmpty(watch.processor_kwargs);
  const resource = recordOrEmpty(processor.resource_config);
  const taskId = textOrEmpty(watch.task_id);
  const sourceUrl = withoutCredentials(filledText(watch.path)) ?? '';
  const sourceType = lowerCased(watch.source_type) ?? importSourceKind(sourceUrl);
  const targetUri = givenText(watch.to_uri) ?? filledText(watch.parent_uri);
  const names = [resource.resource_name, watch.resource_name, watch.source_name, processor.source_name];
  const status = lastExecutionStatusOf(watch);
  return {
    id: taskId,
    taskId,
    name: withoutCredentials([...names, sourceUrl, targetUri].map(givenText).find(Boolean)) ?? '',
    sourceUrl,
    sourceType,
    platform: sourceType === 'git' ? (lowerCased(watch.platform) ?? gitPlatformOf(sourceUrl)) : undefined,
    resourceKind: [sourceUrl, textOrEmpty(watch.to_uri)].some(endsWithExtension) ? 'file' : 'folder',
    resourceTagLabel:
      sourceType === 'merrow_project'
        ? RESOURCE_TAG_LABELS.get(filledText(resource.resource_tag) ?? '')
        : undefined,
    targetUri,
    isActive: watch.is_active === true,
    watchInterval: numberOrNull(watch.watch_interval) ?? undefined,
    createdAt: withLocalOffset(textOrNothing(watch.created_at), times),
    lastExecutionStatus: status,
    lastExecutionTime:
      status === 'completed' ? withLocalOffset(textOrNothing(watch.last_execution_time), times) : undefined,
    lastExecutionError: status === 'failed' ? withoutCredentials(filledText(watch.last_error)) : undefined,
  };
}

/** Older servers send no status, only the time or the error of the last run. */
function lastExecutionStatusOf(watch: PlainObject): ImportTaskRecord['lastExecutionStatus'] {
  const status = lowerCased(watch.last_status);
  if (status === 'completed') return 'completed';
  if (status === 'failed' || status === 'cancelled') return 'failed';
  if (status && ACTIVE_STATUSES.includes(status)) return 'running';
  if (status) return 'empty';
  if (filledText(watch.last_error)) return 'failed';
  return filledText(watch.last_execution_time) ? 'completed' : 'empty';
}

/** Imports from before may have a token in their repository's address. */
const withoutCredentials = (text: string | undefined) => text?.replace(/(?<=https?:\/\/)[^\s/?#]*@/gi, '');

/** The server writes "-" for a missing value. */
const givenText = (value: unknown) => (filledText(value) === '-' ? undefined : filledText(value));
const lowerCased = (value: unknown) => filledText(value)?.toLowerCase();
const endsWithExtension = (path: string) => /\.[a-z0-9]{1,12}$/i.test(path.trim().replace(/[?#].*/s, ''));
