import { uriBaseName } from '@shared/slash-paths';
import type { CompilePickerNode } from '@workspace-ui/server/compile-records';

export type CompilePickerMode = 'sources' | 'teamStandards' | 'skill' | 'target';

export const isMultiMode = (mode: CompilePickerMode): boolean =>
  mode === 'sources' || mode === 'teamStandards';

export const isDirectoryKind = ({ kind }: CompilePickerNode): boolean => kind !== 'file';

export const pathsOf = (items: readonly CompilePickerNode[]): string[] =>
  items.map(({ canonicalPath }) => canonicalPath);

export const withPath = (item: CompilePickerNode, path: string): CompilePickerNode => ({
  ...item,
  canonicalPath: path,
  path,
});

/** Makes an entry of a URI whose kind the server hasn't told. */
export function pathSelection(uri: string): CompilePickerNode {
  return { canonicalPath: uri, path: uri, name: uriBaseName(uri) || uri, kind: 'synthetic-directory' };
}
