/*
 * Shows recalled memories in the given order, cut to the first few until the list is opened. Two
 * kinds of fold meet here: one for the length of the list and one for the text of each memory.
 * Both belong to the caller, so closing the list doesn't itself close the texts.
 */
import { FoldButton } from '@renderer/pages/activity/lanes/fold';
import type { Fold } from '@renderer/pages/activity/lanes/use-folds';
import type { RecalledMemoryItem } from '@shared/memories';
import type { ReactNode } from 'react';
import { RecalledMemory } from './recalled-memory';

interface RecalledMemoriesProps {
  items: readonly RecalledMemoryItem[];
  /** The noun used for the items in labels. */
  noun: string;
  /** Longer contents are folded. */
  contentLimit: number;
  all: Fold;
  foldOf: (item: RecalledMemoryItem) => Fold;
  /** Renders a memory's location. */
  children: (item: RecalledMemoryItem) => ReactNode;
}

/**
 * Also the threshold for the footer: a list of up to two items is complete and gets no button.
 */
const FIRST_ITEMS = 2;

/** Shows the best matches, with a button to expand the rest. */
export function RecalledMemories({
  items,
  noun,
  contentLimit,
  all,
  foldOf,
  children,
}: RecalledMemoriesProps) {
  // Nothing here sorts by score, so the items must arrive best first. Of 5 items, the closed list
  // shows 2, reports 3 more and offers to expand all 5.
  const shown = all.isOpen ? items : items.slice(0, FIRST_ITEMS);
  return (
    <>
      {shown.map((item) => (
        <RecalledMemory key={item.uri} item={item} contentLimit={contentLimit} fold={foldOf(item)}>
          {children(item)}
        </RecalledMemory>
      ))}
      {items.length > FIRST_ITEMS && (
        <footer className="kx-memory-card__foot kx-fold-line">
          {!all.isOpen && (
            <span>
              还有 <b>{items.length - FIRST_ITEMS}</b> 条 {noun}
            </span>
          )}
          <FoldButton {...all} labels={[`展开全部 ${items.length} 条 ▾`, '收起部分条目 ▴']} />
        </footer>
      )}
    </>
  );
}
