import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useEffect, useRef, useState } from 'react';
import type { SearchCallbacks } from './use-search-handle';

export interface SelectionToolOptions {
  enabled?: boolean;
  defaultActive?: boolean;
  label?: string;
}

interface SelectionToolInputs extends SearchCallbacks {
  /** The host has enabled the tool and listens to selections. */
  available: boolean;
  /** The tool can be used now; a player, for example, must know its duration first. */
  ready: boolean;
  defaultActive: boolean;
  label: string;
  /** Called when the tool is switched off, so that the viewer drops its selection. */
  onDeactivate(): void;
}

/** Connects a viewer's selection tool to the toolbar's button. Returns whether the tool is active. */
export function useSelectionTool({
  available,
  ready,
  defaultActive,
  label,
  onDeactivate,
  onViewerStateChange,
  registerHandle,
}: SelectionToolInputs): boolean {
  const enabled = available && ready;
  const [active, setActiveState] = useState(false);
  // The toolbar reads the state right after toggling it, before React has rendered.
  const activeNow = useRef(false);

  const getState = useStableCallback(() => ({ active: activeNow.current, enabled, label }));
  const setActive = useStableCallback((wanted: boolean) => {
    const next = wanted && enabled;
    if (activeNow.current && !next) onDeactivate();
    activeNow.current = next;
    setActiveState(next);
    onViewerStateChange({ selectionTool: getState() });
  });

  useEffect(() => {
    if (!available) return;
    registerHandle({ selectionTool: { getState, setActive, toggle: () => setActive(!activeNow.current) } });
    return () => registerHandle(null);
  }, [available, registerHandle, getState, setActive]);

  useEffect(() => {
    if (available) setActive(defaultActive && ready);
  }, [available, ready, defaultActive, setActive]);

  return active;
}
