/*
 * Draws the icon sets as rows of sizes with a caption, so that a drawing can be compared from 12
 * to 32 px. Modules of icons are listed through their exports, the named icons through a fixed
 * list, and the file types through the table of drawings. All of them end in `IconInSizes`, which
 * leaves the drawing itself to a callback.
 */
import type { IconProps } from '@ui-base/icons/drawing';
import * as fileGlyphs from '@workspace-ui/icons/file-glyphs';
import { FileTypeIcon } from '@workspace-ui/icons/file-type-icon';
import { FILE_TYPE_ICONS } from '@workspace-ui/icons/file-types/file-type-drawings';
import { fileTypeTable } from '@workspace-ui/icons/file-types/file-type-table';
import * as menuIcons from '@workspace-ui/icons/halvet/menu-icons';
import * as taskIcons from '@workspace-ui/icons/halvet/task-icons';
import * as interfaceIcons from '@workspace-ui/icons/interface-icons';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import { UiIcon, type UiIconName } from '@workspace-ui/icons/ui-icon';
import type { ComponentType, ReactNode } from 'react';
import type { Family } from '../family';

const SIZES = [12, 14, 16, 18, 20, 32];

/**
 * The size is passed to `draw` and also set as the font size, so a drawing measured in `em`
 * follows it too.
 */
function IconInSizes({ name, draw }: { name: string; draw(size: number): ReactNode }) {
  return (
    <figure style={{ width: 156, margin: 0 }}>
      <div style={{ display: 'flex', gap: 6, alignItems: 'center' }}>
        {SIZES.map((size) => (
          <span key={size} style={{ display: 'flex', fontSize: size }}>
            {draw(size)}
          </span>
        ))}
      </div>
      <figcaption style={{ fontSize: 11, overflowWrap: 'anywhere' }}>{name}</figcaption>
    </figure>
  );
}

/** Shows every icon of a module, recognised by its export name. */
const iconsOf = (module: object) => () =>
  (Object.entries(module) as [string, ComponentType<IconProps>][])
    .filter(([name]) => /Icon$|Glyph$|^HalvetIcon/.test(name))
    .map(([name, Icon]) => (
      <IconInSizes key={name} name={name} draw={(size) => <Icon width={size} height={size} />} />
    ));

/**
 * `UiIconName` is a type and can't be enumerated at run time, so a new name has to be added here
 * by hand.
 */
const UI_ICON_NAMES: UiIconName[] = [
  'bulb',
  'book',
  'video',
  'report',
  'history',
  'newSession',
  'remove',
  'tool',
  'contextFolder',
  'contextClose',
];

const UiIcons = () =>
  UI_ICON_NAMES.map((name) => (
    <IconInSizes key={name} name={name} draw={(size) => <UiIcon name={name} width={size} height={size} />} />
  ));

/**
 * Both maps lead from a word to a kind; `exampleFile` reads them backwards.
 */
const { names, extensions } = fileTypeTable;

/** Returns an example file name for a kind, by suffix or else by whole name. */
function exampleFile(kind: string): string {
  // Finds the first entry with this kind and returns its key, or undefined if there is none.
  const wordOf = (words: ReadonlyMap<string, string>) => [...words].find(([, value]) => value === kind)?.[0];
  const suffix = wordOf(extensions);
  // A suffix `abc` gives `file.abc`. A kind found in neither map, say `audio`, would fall through
  // to `song.mp3`, and an unlisted one to plain `file`.
  return suffix ? `file.${suffix}` : (wordOf(names) ?? OTHER_FILES[kind] ?? 'file');
}

/**
 * Declared below its reader, which works because `exampleFile` is first called on rendering, after
 * the module has run.
 */
const OTHER_FILES: Record<string, string> = {
  audio: 'song.mp3',
  video: 'clip.mp4',
  pdf: 'paper.pdf',
  ppt: 'slides.pptx',
  word: 'letter.docx',
};

/**
 * Caption and drawing use the same example name, so the caption tells which name produced the
 * icon.
 */
const FileTypes = () =>
  Object.keys(FILE_TYPE_ICONS).map((kind) => (
    <IconInSizes
      key={kind}
      name={`${kind} (${exampleFile(kind)})`}
      draw={(size) => FileTypeIcon(exampleFile(kind), { size })}
    />
  ));

export default {
  title: 'Icons',
  examples: {
    'Interface icons': iconsOf({ ...interfaceIcons, RemoveIcon }),
    'Small icons by name': UiIcons,
    'Tasks and directories': iconsOf(taskIcons),
    'Import and account menus': iconsOf(menuIcons),
    'File types': FileTypes,
    'Coloured file glyphs': iconsOf(fileGlyphs),
  },
} satisfies Family;
