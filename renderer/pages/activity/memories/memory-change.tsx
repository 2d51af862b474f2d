/*
 * Renders one memory change with its operation, category, name and summary, and its diff while
 * open. The same fold drives the button and the diff, so the two can't disagree. The component
 * keeps no state of its own.
 */
import { FoldButton } from '@renderer/pages/activity/lanes/fold';
import type { Fold } from '@renderer/pages/activity/lanes/use-folds';
import type { MemoryChangeItem } from '@shared/memories';
import type { InterfaceLanguage } from '@shared/preferences';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { Tag } from 'antd';
import type { ReactNode } from 'react';
import { MemoryCategories, memoryCategoryLabel, memoryCategoryOf } from './memory-categories';

interface MemoryChangeProps {
  change: MemoryChangeItem;
  operation: ReactNode;
  language?: InterfaceLanguage;
  /** Labels of the button that toggles the diff. If omitted, there is no button. */
  detailLabels?: readonly [open: string, close: string];
  /**
   * Required even without detailLabels, because it alone decides whether the diff is shown. A
   * caller that omits the button can still open the diff through its own control.
   */
  fold: Fold;
  /** Rendered between the name and the summary. */
  children?: ReactNode;
}

export function MemoryChange({
  change,
  operation,
  language = 'zh-CN',
  detailLabels,
  fold,
  children,
}: MemoryChangeProps) {
  const { diffPreview, fileName, summary, uri } = change;
  // Worked out by memoryCategoryOf and not read from the change, so records without a category
  // still get a colour and a label.
  const category = memoryCategoryOf(change);
  return (
    <div className="kx-memory">
      <header>
        {operation}
        <Tag color={MemoryCategories[category].color}>{memoryCategoryLabel(category, language)}</Tag>
        <Tooltip content={uri}>
          <b>{fileName}</b>
        </Tooltip>
        {detailLabels && <FoldButton {...fold} labels={detailLabels} />}
      </header>
      {children}
      {summary && <p>{summary}</p>}
      {fold.isOpen && diffPreview && <pre className="kx-raw-text">{diffPreview}</pre>}
    </div>
  );
}
