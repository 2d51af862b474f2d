import { useState } from 'react';
import type { PreviewTab } from '../model/preview-tab';
import { detectMediaKind } from '../model/source-kind';
import { applyActiveLevel, type DisplayedTab } from './tab-levels';

export interface TabSelection extends DisplayedTab {
  /** The key that was asked for. It differs from the tab's when no tab has it. */
  requestedKey: string;
  /** The view mode returns to preview when this changes. */
  modeIdentity: string;
  /** Editing, the viewer's handle and its view modes start over when this changes. */
  contextIdentity: string;
  rememberTab(key: string): void;
  rememberLevel(levelKey: string): void;
}

/** Resolves the tab and level to show from the host's keys, or else from the user's choices. */
export function useDisplayedTab(
  tabs: readonly PreviewTab[],
  activeKey?: string,
  defaultActiveKey?: string,
): TabSelection {
  const firstTab = tabs[0];
  if (!firstTab) throw new Error('FilePreview needs at least one tab');
  const [chosenKey, setChosenKey] = useState(defaultActiveKey ?? firstTab.key);
  const [chosenLevels, setChosenLevels] = useState<ReadonlyMap<string, string>>(new Map());

  const requestedKey = activeKey ?? chosenKey;
  const selected = tabs.find(({ key }) => key === requestedKey) ?? firstTab;
  const displayed = applyActiveLevel(selected, chosenLevels.get(selected.key));
  const { tab, levelKey } = displayed;
  const mode = [tab.key, tab.kind, tab.kind === 'file' ? detectMediaKind(tab.source) : undefined];
  return {
    ...displayed,
    requestedKey,
    modeIdentity: JSON.stringify(mode),
    contextIdentity: JSON.stringify([...mode, levelKey]),
    rememberTab: setChosenKey,
    rememberLevel: (key) => setChosenLevels((levels) => new Map(levels).set(tab.key, key)),
  };
}
