import { compileTaskTypeOf } from '../model/compile-task-type';
import type { CompileTaskRow } from './compile-task-row';

export type TimeField = 'updatedAt' | 'createdAt';

/** The filters and the order that the user chose in the table's header. An empty filter passes every row. */
export interface RowArrangement {
  skillNames: string[];
  taskTypes: string[];
  sort?: { field: TimeField; order: 'ascend' | 'descend' };
}

export const NO_ARRANGEMENT: RowArrangement = { skillNames: [], taskTypes: [] };

export const hasFilters = ({ skillNames, taskTypes }: RowArrangement) =>
  skillNames.length > 0 || taskTypes.length > 0;

/** Returns the rows in which one field contains the keyword, whatever its case. */
export function searchRows(rows: readonly CompileTaskRow[], keyword: string, includeOwner: boolean) {
  const wanted = keyword.trim().toLocaleLowerCase();
  return rows.filter(({ name, toUri, skillName, skillUri, ownerUserId }) =>
    [name, toUri, skillName, skillUri, includeOwner ? ownerUserId : undefined].some((field) =>
      field?.toLocaleLowerCase().includes(wanted),
    ),
  );
}

export function arrangeRows(
  rows: readonly CompileTaskRow[],
  { skillNames, taskTypes, sort }: RowArrangement,
) {
  const passing = rows.filter(
    ({ skillName, skillUri }) =>
      passes(skillNames, skillName) && passes(taskTypes, compileTaskTypeOf(skillUri) ?? ''),
  );
  if (!sort) return passing;
  const direction = sort.order === 'ascend' ? 1 : -1;
  return passing.sort((a, b) => direction * ((a[sort.field] ?? 0) - (b[sort.field] ?? 0)));
}

const passes = (chosen: string[], value: string) => chosen.length === 0 || chosen.includes(value);
