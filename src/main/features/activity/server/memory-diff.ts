import type {
  ExperienceSummary,
  MemoryCategory,
  MemoryCategoryCounts,
  MemoryChangeItem,
} from '@shared/memories';
import { type Fields, fieldsOf, isRecord, textField } from '@shared/untyped-input';
import { countMemoryCategories, splitChangeUri, summarizeContent } from '../parsers/shared/memory-changes';

/** The memory changes of one commit, from the server's `memory_diff.json`. */
export interface MemoryDiffResult {
  archiveUri?: string;
  extractedAt?: string;
  changes: MemoryChangeItem[];
  memoryCategories: MemoryCategoryCounts;
  experience: ExperienceSummary | null;
}

type Operation = MemoryChangeItem['op'];

const PREVIEW_CHARS = 2400;
const PREVIEW_BEFORE_CHARS = 1200;
const PREVIEW_AFTER_CHARS = 1800;

// Server versions use different names for these lists.
const OPERATION_LISTS: readonly [Operation, readonly string[]][] = [
  ['add', ['adds', 'added', 'created']],
  ['update', ['updates', 'updated', 'modified']],
  ['delete', ['deletes', 'deleted', 'removed']],
];

/** Order matters: a URI may match several categories. */
const CATEGORIES: readonly [MemoryCategory, types: readonly string[], address: RegExp][] = [
  ['profile', ['profile'], /\/profile\.md$|\/memories\/profile/],
  ['entities', ['entities', 'entity'], /\/memories\/entities\//],
  ['events', ['events', 'event'], /\/memories\/events\//],
  ['preferences', ['preferences', 'preference'], /\/memories\/preferences\//],
  ['cases', ['cases', 'case'], /\/memories\/cases\//],
  ['patterns', ['patterns', 'pattern'], /\/memories\/patterns\//],
  ['experiences', ['experiences', 'experience'], /\/memories\/experiences\//],
  ['trajectories', ['trajectories', 'trajectory'], /\/memories\/trajectories\//],
  ['soul', ['soul', 'identity'], /\/soul\.md$|\/memories\/soul/],
];

/** Returns no changes for a payload that isn't a diff. */
export function parseMemoryDiffPayload(payload: unknown): MemoryDiffResult {
  const diff = fieldsOf(payload);
  const operations = isRecord(diff.operations) ? diff.operations : diff;
  const listed = OPERATION_LISTS.flatMap(([op, names]) => {
    const list = names.map((name) => operations[name]).find((value) => value !== undefined && value !== null);
    return changesIn(list, () => op);
  });
  const changes = listed.length > 0 ? listed : changesIn(diff.changes, operationOf);
  const lesson = changes.find(
    ({ memoryCategory: category }) => category === 'experiences' || category === 'trajectories',
  );
  return {
    archiveUri: textField(diff, 'archive_uri')?.trim() || undefined,
    extractedAt: textField(diff, 'extracted_at')?.trim() || undefined,
    changes,
    memoryCategories: countMemoryCategories(changes),
    experience: lesson
      ? { title: lesson.fileName.replace(/\.md$/i, ''), summary: lesson.summary, uri: lesson.uri }
      : null,
  };
}

/** Returns undefined for an entry that names no memory. */
function toChangeItem(op: Operation, entry: Fields): MemoryChangeItem | undefined {
  const uri = textField(entry, 'uri')?.trim();
  if (!uri) return undefined;
  const text = (name: string) => textField(entry, name)?.trim() ?? '';
  const before = text('before');
  const after = text('after');
  const body = after || text('content') || text('deleted_content') || before;
  const isComparable = op === 'update' && before && after && before !== after;
  const ownWords = op === 'delete' ? '已从记忆库移除该条目' : '已沉淀写入记忆库';
  return {
    uri,
    op,
    memoryCategory: classifyMemoryCategory(
      textField(entry, 'memory_type') ?? textField(entry, 'memoryType'),
      uri,
    ),
    ...splitChangeUri(uri),
    summary: text('summary') || summarizeContent(body) || ownWords,
    diffPreview: isComparable
      ? `变更前：\n${before.slice(0, PREVIEW_BEFORE_CHARS)}\n\n变更后：\n${after.slice(0, PREVIEW_AFTER_CHARS)}`
      : body.slice(0, PREVIEW_CHARS) || undefined,
  };
}

/** Without a URI, the type is matched against the URI patterns. */
export function classifyMemoryCategory(memoryType = '', uri = memoryType): MemoryCategory {
  const type = memoryType.trim().toLowerCase();
  const address = uri.trim().toLowerCase();
  const found = CATEGORIES.find(([, types, form]) => types.includes(type) || form.test(address));
  return found?.[0] ?? 'other';
}

function changesIn(list: unknown, operation: (entry: Fields) => Operation): MemoryChangeItem[] {
  if (!Array.isArray(list)) return [];
  return list
    .filter(isRecord)
    .map((entry) => toChangeItem(operation(entry), entry))
    .filter((change) => change !== undefined);
}

function operationOf(entry: Fields): Operation {
  const name = (textField(entry, 'op') ?? textField(entry, 'operation') ?? '').toLowerCase();
  if (/^(?:del|rem)/.test(name)) return 'delete';
  return /^(?:upd|mod)/.test(name) ? 'update' : 'add';
}
