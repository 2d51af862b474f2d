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

/** One level as its host knows it. The level itself keeps only whether its panel is open. */
export interface ScopeSelectorProps {
  identity: { ariaLabel?: string; key?: string; tag?: ReactNode };
  /** What the trigger shows in place of the selected option. */
  trigger?: { icon?: ReactNode; label?: string };
  /** Only a "selectable" level opens a panel. */
  kind?: string;
  data: {
    options: readonly ScopeOption[];
    selectedId?: string;
    /** Those that match the search. */
    visibleOptions?: readonly ScopeOption[];
    total?: number;
  };
  state?: {
    visible?: boolean;
    disabled?: boolean;
    /** A choice is being carried out: the options show, but can't be chosen. */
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
