import type { ReactNode } from 'react';
import type { ScopeSwitcherLabels } from './scope-switcher-labels';

export interface ScopeOption {
  id: string;
  label: string;
  /** In small text under the label. */
  description?: string;
  icon?: ReactNode;
  disabled?: boolean;
}

/** One level, as supplied by the host. The component stores only whether its panel is open. */
export interface ScopeSelectorProps {
  identity: { ariaLabel?: string; key?: string; tag?: ReactNode };
  /** Overrides the selected option in the trigger. */
  trigger?: { icon?: ReactNode; label?: string };
  /** Only a "selectable" level opens a panel. */
  kind?: string;
  data: {
    options: readonly ScopeOption[];
    selectedId?: string;
    /** The options that match the search. */
    visibleOptions?: readonly ScopeOption[];
    total?: number;
  };
  state?: {
    visible?: boolean;
    disabled?: boolean;
    /** True while a selection is being applied: the options are shown but disabled. */
    busy?: boolean;
    loading?: boolean;
    error?: unknown;
    searchKeyword?: string;
  };
  actions?: {
    onVisibleChange?(visible: boolean): void;
    onSelect?(option: ScopeOption): void;
    onSearchKeywordChange?(keyword: string): void;
    onScroll?(position: Pick<Element, 'scrollTop' | 'scrollHeight' | 'clientHeight'>): void;
  };
  slots?: {
    renderPanel?(parts: { search: ReactNode; list: ReactNode }): ReactNode;
    renderOption?(content: ReactNode, option: ScopeOption): ReactNode;
    errorFallback?: ReactNode;
    emptyFallback?: ReactNode;
  };
  labels?: Partial<ScopeSwitcherLabels>;
}
