/*
 * Renders the title of one picker row: an icon, the name, an optional description and a check
 * mark, all within a tooltip. The tooltip carries what the row has no room for, namely the path of
 * a shortened name and the reason why a covered row is locked. When there is no tooltip, the
 * native `title` attribute may take its place.
 */
import { CheckIcon, FolderIcon } from '@renderer/components/icons/line-icons';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { useTextTruncation } from '@ui-base/text/use-text-truncation';
import { FileTreeFileIcon } from '@workspace-ui/components/file-tree/file-tree-file-icon';
import { MiddleEllipsisPath } from '@workspace-ui/components/middle-ellipsis-path/middle-ellipsis-path';
import type { CompilePickerNode } from '@workspace-ui/server/compile-records';
import { memo } from 'react';
import { useTranslate } from '../../frame/text-contexts';
import { type CompilePickerMode, isDirectoryKind } from '../selection/compile-picker-node';
import { pickerRootDescription } from './picker-texts';

interface PickerRowTitleProps {
  mode: CompilePickerMode;
  title: string;
  /** Absent for a search hit of unknown kind. */
  node: CompilePickerNode | undefined;
  /** A chosen directory contains the row. */
  isCovered: boolean;
  /** The row is the choice of a mode that takes one item. */
  hasCheckMark: boolean;
}

/** Memoised, because antd renders every row again whenever one of them changes. */
export const PickerRowTitle = memo(function PickerRowTitle(props: PickerRowTitleProps) {
  const { mode, title, node, isCovered, hasCheckMark } = props;
  const { t } = useTranslate();
  // `name.ref` goes on the plain name only. The team standards mode renders its own path component
  // without it, so `showsPath` needs a separate case for that mode.
  const name = useTextTruncation(title);
  const isStandards = mode === 'teamStandards';
  const unreadable = node?.barrier && t('compile_picker_unreadable', {}, '无读取权限');
  // A root's description wins over the missing-permission text, so a root that can't be read still
  // shows what it holds.
  const description = (node && pickerRootDescription(node.canonicalPath, t)) ?? unreadable;
  const showsPath = node !== undefined && (name.truncated || (isStandards && isCovered));
  const tooltip = (showsPath || isCovered) && (
    <>
      {showsPath && <div>{node.path}</div>}
      {isCovered &&
        t(
          'compile_source_inherited_selection_short_hint',
          {},
          '已包含在父目录中，取消父目录勾选后，可单独选择',
        )}
    </>
  );
  // Without a node the kind of the hit is unknown and the row can't be chosen, so the hint sends
  // the user to the directory tree instead.
  const hoverText =
    node?.path ?? t('compile_picker_unknown_type_hint', {}, '请清空搜索后在目录树中确认并选择');

  // The native title is left out when the tooltip has content, or two hints would show at once.
  // The same goes for the path component, whose own tooltip is off for covered rows. `tabIndex`
  // lets the keyboard reach an entry that has a tooltip.
  return (
    <Tooltip content={tooltip} className="kx-compile-picker__tooltip">
      <span
        className="kx-compile-picker__entry"
        data-compile-picker-path={node?.canonicalPath}
        title={tooltip || isStandards ? undefined : hoverText}
        tabIndex={tooltip ? 0 : undefined}
      >
        {node ? <PickerEntryIcon node={node} /> : <FileTreeFileIcon name={title} />}
        {isStandards ? (
          <MiddleEllipsisPath value={title} collapseFromEnd isTooltipEnabled={!isCovered} />
        ) : (
          <span ref={name.ref} data-compile-picker-name>
            {title}
          </span>
        )}
        {description && <small>{description}</small>}
        {hasCheckMark && (
          <span className="kx-compile-picker__check">
            <CheckIcon size={14} />
          </span>
        )}
      </span>
    </Tooltip>
  );
});

export const PickerEntryIcon = ({ node }: { node: CompilePickerNode }) =>
  isDirectoryKind(node) ? <FolderIcon size={16} /> : <FileTreeFileIcon name={node.name} />;
