/*
 * Derives the shown item and guide from remembered ids on each render, so a changed catalogue
 * can't leave an outdated object selected.
 */
import { useState } from 'react';
import {
  type AgentConnectCatalog,
  type AgentConnectTabId,
  DEFAULT_AGENT_CONNECT_ITEMS,
} from '../catalog/agent-connect-catalog';

/** Each tab remembers its item. The chosen guide is forgotten as soon as another item is shown. */
export function useAgentConnectSelection(
  catalog: AgentConnectCatalog | undefined,
  tab: AgentConnectTabId,
  controlledId?: string,
) {
  const [itemIds, setItemIds] = useState<Partial<Record<AgentConnectTabId, string>>>({});
  const [choice, setChoice] = useState<{ itemId: string; guideId: string }>();

  const findItem = (tabId: AgentConnectTabId, itemId?: string) =>
    catalog?.[tabId].find(({ id }) => id === itemId);
  // An id that the current tab doesn't contain falls back to that tab's default item. If that is
  // absent too, selected is undefined.
  const selected =
    findItem(tab, controlledId ?? itemIds[tab]) ?? findItem(tab, DEFAULT_AGENT_CONNECT_ITEMS[tab]);
  const guides = selected?.guides ?? [];
  const chosenGuide = guides.find(({ id }) => id === choice?.guideId && selected?.id === choice.itemId);

  // Stale ids are cleared during rendering, which makes React render again at once. Each update
  // removes its own condition, so this ends. Without a catalogue nothing is cleared, and choices
  // survive a reload.
  if (catalog) {
    if (choice && !chosenGuide) setChoice(undefined);
    for (const tabId of ['mainstream', 'custom'] as const) {
      if (itemIds[tabId] && !findItem(tabId, itemIds[tabId])) setItemIds({ ...itemIds, [tabId]: undefined });
    }
  }

  return {
    selected,
    guideId: (chosenGuide ?? guides[0])?.id,
    selectItem: (itemId: string) => setItemIds({ ...itemIds, [tab]: itemId }),
    selectGuide: (guideId: string) => setChoice(selected && { itemId: selected.id, guideId }),
  };
}
