/*
 * Picks a file's icon and colours from its name alone. The name is first resolved to a kind, and
 * that kind is then the key both for the drawing and for the colours. The colours reach the
 * drawing as CSS variables in its `style`, one per theme.
 */
import './file-type-icon.css';
import type { IconProps } from '@ui-base/icons/drawing';
import { classNames } from '@ui-base/text/class-names';
import type { ComponentType, CSSProperties, ReactElement } from 'react';
import { FILE_TYPE_ICONS, type FileTypeKind } from './file-types/file-type-drawings';
import { FILE_TYPE_OVERRIDES, fileTypeTable } from './file-types/file-type-table';

/** Determines a file's kind from its name or path. */
export function resolveFileTypeKind(fileName: string): FileTypeKind {
  // Without a slash, `lastIndexOf` gives -1, so the slice starts at 0 and keeps the whole name. A
  // trailing slash leaves an empty name, which ends as `default`.
  const name = fileName.slice(fileName.lastIndexOf('/') + 1).toLowerCase();
  return fileTypeTable.names.get(name) ?? kindOfSuffix(name) ?? 'default';
}

/** The longest known suffix wins. */
function kindOfSuffix(name: string): FileTypeKind | undefined {
  // Going from the first dot to the last tries long suffixes first: `report.final.v2.json` gives
  // `final.v2.json`, `v2.json`, then `json`. A name without a dot skips the loop.
  for (let dot = name.indexOf('.'); dot >= 0; dot = name.indexOf('.', dot + 1)) {
    const suffix = name.slice(dot + 1);
    const kind = FILE_TYPE_OVERRIDES.get(suffix) ?? fileTypeTable.extensions.get(suffix);
    if (kind) return kind;
  }
  return undefined;
}

/** Returns the icon component for a file name. */
export const fileTypeIconComponent = (fileName: string): ComponentType<IconProps> =>
  FILE_TYPE_ICONS[resolveFileTypeKind(fileName)];

const fileTypeColor = (kind: FileTypeKind, theme: 'light' | 'dark' = 'light'): string =>
  fileTypeTable.colors.get(kind)?.[theme] ?? 'currentColor';

/** Renders a file's icon in its colour. Call it as a function; it isn't a component. */
export function FileTypeIcon(
  fileName: string,
  { size = 16, className }: { size?: number; className?: string } = {},
): ReactElement {
  const kind = resolveFileTypeKind(fileName);
  const Drawing = FILE_TYPE_ICONS[kind];
  return (
    <Drawing
      className={classNames('kx-ui-file-type-icon', className)}
      width={size}
      height={size}
      aria-hidden="true"
      focusable="false"
      style={colorVariables(kind)}
    />
  );
}

function colorVariables(kind: FileTypeKind): CSSProperties | undefined {
  const colors = Object.entries({
    '--kx-ui-file-type-icon-light': fileTypeColor(kind, 'light'),
    '--kx-ui-file-type-icon-dark': fileTypeColor(kind, 'dark'),
  }).filter(([, color]) => color !== 'currentColor');
  // `undefined` leaves the `style` attribute out for kinds that have no colour.
  return colors.length ? Object.fromEntries(colors) : undefined;
}
