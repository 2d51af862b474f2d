/*
 * Draws the path as directory buttons followed by the current name, with a menu in place of the
 * folded directories. A second, hidden copy of the whole path is rendered next to it. The layout
 * hook measures that copy and returns which directories to fold, so folding the visible path
 * doesn't affect the widths it is based on.
 */
import './preview-breadcrumb.css';
import { classNames } from '@ui-base/text/class-names';
import type { ComponentType } from 'react';
import type { BreadcrumbCacheEntry } from '../model/preview-host-context';
import type { HiddenPathMenuProps } from '../model/preview-tab';
import { usePreviewTexts } from '../model/preview-texts';
import { BreadcrumbHiddenMenu } from './breadcrumb-hidden-menu';
import { isSegmentHidden } from './layout-breadcrumb';
import type { PathSegment } from './path-segments';
import { useBreadcrumbLayout } from './use-breadcrumb-layout';

interface PreviewBreadcrumbProps {
  segments: readonly PathSegment[];
  title: string;
  hidden: boolean;
  /** The layout of the file shown before this one, when both lie in one directory. */
  sibling?: BreadcrumbCacheEntry;
  disabled: boolean;
  /**
   * Replaces the built-in menu; it gets the folded segments, not the whole path.
   */
  hiddenPathMenu?: ComponentType<HiddenPathMenuProps>;
  onOpen?(uri: string): void;
}

export function PreviewBreadcrumb(props: PreviewBreadcrumbProps) {
  const { segments, title, hidden, sibling, disabled, onOpen } = props;
  const HiddenMenu = props.hiddenPathMenu ?? BreadcrumbHiddenMenu;
  const text = usePreviewTexts();
  // Undefined for a path without directories, in which case the hook stores no layout for later
  // files.
  const parent = segments.at(-1)?.uri;
  const { layout, breadcrumbRef, copyRef } = useBreadcrumbLayout({ parent, title, hidden, sibling });
  // Keeps the original segment objects, since the links below are filtered by identity.
  const folded = segments.filter((_, index) => isSegmentHidden(layout, index));

  const links = segments
    .filter((segment) => !folded.includes(segment))
    .map(({ uri, label }) => (
      <span key={uri} className="kx-file-preview__breadcrumb-part">
        <button
          type="button"
          className="kx-file-preview__breadcrumb-link"
          title={uri}
          disabled={disabled || !onOpen}
          onClick={() => onOpen?.(uri)}
        >
          {label}
        </button>
        <Separator />
      </span>
    ));
  // Folding starts at the second directory, so the menu belongs right after the first link. With
  // the root folded as well there are no links, and the menu comes first.
  const menu = folded.length > 0 && (
    <span key="menu" className="kx-file-preview__breadcrumb-part">
      <HiddenMenu label={text.showHiddenPath} items={folded} disabled={disabled} onOpen={onOpen} />
      <Separator />
    </span>
  );

  // The measured copy must keep its structure: one element per directory with the label first and
  // the separator last, and the title as the final child. The hook reads the widths by these
  // positions.
  return (
    <div
      ref={breadcrumbRef}
      className={classNames(
        'kx-file-preview__breadcrumb',
        layout.overflowing && 'kx-file-preview__breadcrumb--overflowing',
      )}
    >
      {[links[0], menu, ...links.slice(1)]}
      <span
        className={classNames(
          'kx-file-preview__breadcrumb-current',
          sibling && 'kx-file-preview__breadcrumb-current--sibling',
        )}
        aria-current="page"
        title={title}
      >
        {title}
      </span>
      <div className="kx-file-preview__breadcrumb-measure-clip" aria-hidden="true">
        <div ref={copyRef} className="kx-file-preview__breadcrumb-measure">
          {segments.map(({ uri, label }) => (
            <span key={uri} className="kx-file-preview__breadcrumb-part">
              <span>{label}</span>
              <Separator />
            </span>
          ))}
          <span className="kx-file-preview__breadcrumb-measure-title">{title}</span>
        </div>
      </div>
    </div>
  );
}

const Separator = () => (
  <span className="kx-file-preview__breadcrumb-separator" aria-hidden="true">
    /
  </span>
);
