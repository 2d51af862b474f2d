/*
 * Maps the names of import sources and git platforms to small line icons, which are built once
 * when the module loads. The two lookups treat an unknown name differently: `sourceTypeIcon`
 * returns undefined and leaves the choice to its caller, while `GitPlatformIcon` draws a ring.
 */
import { drawing, type IconProps } from '@ui-base/icons/drawing';
import { lineIcon, square } from '@ui-base/icons/line-art';
import type { ComponentType } from 'react';

export type Mark = ComponentType<IconProps>;

/**
 * The paths are laid out on a 16 by 16 grid, so a new one must keep its coordinates between 0 and
 * 16.
 */
const mark = (path: string): Mark => lineIcon(16, path);

const MERROW_DOCUMENT = mark('M3.5 1.75h6l3 3v9.5h-9zM5.75 11.5v-4L8 10l2.25-2.5v4');

/**
 * In a Map, unlike a plain object, a name such as "constructor" can't hit an inherited property.
 */
const SOURCE_MARKS = new Map<string, Mark>([
  [
    'confluence',
    mark(
      'M2 12.5c3-5 6.5-3.5 12-.5l-1.3 2.3C8 12 6.5 11 4.4 14zM14 3.5c-3 5-6.5 3.5-12 .5l1.3-2.3C8 4 9.5 5 11.6 2z',
    ),
  ],
  ['dingtalk', mark('M2.5 1.75 13.5 6 11 10h1.75L7.5 14.25l1-3.25H7l.75-1.75C4.5 9 3 6 2.5 1.75z')],
  ['merrow', MERROW_DOCUMENT],
  ['merrow_doc', MERROW_DOCUMENT],
  ['merrow_project', mark('M2 2h12v12H2zM5 5v6M8 5v3M11 5v4.5')],
]);

/**
 * Keys must match exactly: "GitHub" or a name with a trailing space gets the ring, since platforms
 * aren't trimmed as source types are.
 */
const PLATFORM_MARKS = new Map<string, Mark>([
  ['bitbucket', mark('M1.75 2.5h12.5l-1.75 11h-9zM13.7 6H6l.7 4h2.7l.6-4')],
  ['codeberg', mark('M2.9 12a6.25 6.25 0 1 1 10.2 0L8 5.5zM8 5.5l2.3 8.5')],
  ['gitcode', mark('M12.5 3.7A6.2 6.2 0 1 0 14.2 8H9M6.7 6.3 5 8l1.7 1.7')],
  [
    'gitea',
    mark(
      'M4.5 4h9.75c0 5-1 8.5-3.5 8.5H8C5.5 12.5 4.5 9 4.5 4zM4.5 4.5C.5 4 .8 9 5.2 9M9.5 4v2.5M8 6.5h3v3H8z',
    ),
  ],
  [
    'gitee',
    mark(
      'M8 14.25a6.25 6.25 0 1 0 0-12.5 6.25 6.25 0 0 0 0 12.5zM10.75 5.25H7a1.75 1.75 0 0 0-1.75 1.75v3.75H9.5c.7 0 1.25-.55 1.25-1.25V8H8',
    ),
  ],
  [
    'github',
    mark(
      'M6 14.25V12c0-.6.2-1 .5-1.3C4.3 10.4 3 9.4 3 7c0-.9.3-1.6.8-2.2-.2-.8-.2-1.7.1-2.6 1 0 1.8.5 2.4.9a7 7 0 0 1 3.4 0c.6-.4 1.4-.9 2.4-.9.3.9.3 1.8.1 2.6.5.6.8 1.3.8 2.2 0 2.4-1.3 3.4-3.5 3.7.3.3.5.7.5 1.3v2.25M6 12.75c-2.5.75-2.75-1.25-4-1.5',
    ),
  ],
  ['gitlab', mark('M8 14.25 1.75 9.5 4 2.25 5.75 6.5h4.5L12 2.25l2.25 7.25z')],
]);

const RingMark = drawing(
  square(16),
  '<circle cx="8" cy="8" r="5.25" stroke="currentColor" stroke-width="1.5"/>',
);

/** Returns the mark of a source type, if it has one. */
export const sourceTypeIcon = (sourceType = ''): Mark | undefined => SOURCE_MARKS.get(sourceType.trim());

export function GitPlatformIcon({ platform }: { platform?: string }) {
  const PlatformMark = PLATFORM_MARKS.get(platform ?? '') ?? RingMark;
  // An unlisted platform still has its own name as the label. Only a missing or empty name becomes
  // "Git".
  return <PlatformMark role="img" aria-label={platform || 'Git'} data-platform={platform || 'unknown'} />;
}
