import { createContext, useContext, useLayoutEffect, useState } from 'react';
import { PromptTracker } from './prompt-tracker';
import type { QuickInputItem } from './quick-input-item';

/** The panel's tracker, which its composer tells of every edit. */
export const PromptTrackerContext = createContext<PromptTracker | undefined>(undefined);

interface QuickInputSelectionOptions {
  value: string;
  /** Ignores the tracker of an enclosing panel. */
  ownTracker?: boolean;
  setValue(text: string): void;
  /** A host that has it writes the draft itself. */
  onSelect?(item: QuickInputItem): void;
}

export function useQuickInputSelection({
  value,
  ownTracker,
  setValue,
  onSelect,
}: QuickInputSelectionOptions) {
  const shared = useContext(PromptTrackerContext);
  const [own] = useState(() => new PromptTracker(value));
  useLayoutEffect(() => own.edit(value), [own, value]);
  const tracker = ownTracker ? own : (shared ?? own);

  const select = (item: QuickInputItem) => {
    if (onSelect) {
      own.release();
      onSelect(item);
    } else {
      setValue(tracker.insert(value, item.prompt));
    }
  };
  return { tracker, select };
}
