export interface SearchState {
  status: 'idle' | 'ready' | 'searching' | 'unavailable';
  /** Counted from 1; 0 without a hit. */
  current: number;
  total: number;
  /** Only the displayed part of the file was searched. */
  partial: boolean;
}

export interface PageState {
  current: number;
  total: number;
}

export interface ZoomState {
  /** The scale; 1 is 100 %. */
  value: number;
  min: number;
  max: number;
  fit?: string;
}

interface SelectionToolState {
  active: boolean;
  enabled: boolean;
  label?: string;
}

/** The state that a viewer reports. Each report is merged into the last, field by field. */
export interface ViewerState {
  search?: SearchState;
  page?: PageState;
  zoom?: ZoomState;
  selectionTool?: SelectionToolState;
  /** A view mode that the viewer switched to by itself. */
  viewMode?: string;
  availableViewModes?: readonly string[];
}

/** The operations that a viewer offers to the toolbar and the keyboard. A viewer registers only what it supports. */
export interface ViewerHandle {
  /** Returns the text to copy when all is selected. Without it, the page's own text is copied. */
  getText?(): string | Promise<string>;
  /** Scrolls to a line of the file. For viewers whose rows aren't marked with the file's line numbers. */
  showLine?(line: number): void;
  /** Moves the keyboard focus into the text, where its cursor was. */
  focus?(): void;
  search?: {
    query(text: string): void;
    clear(): void;
    next(): void;
    prev(): void;
    getState(): SearchState;
  };
  page?: {
    /** Pages are counted from 1. */
    goTo(page: number): void;
    next?(): void;
    prev?(): void;
    getState?(): PageState;
  };
  zoom?: {
    zoomIn(): void;
    zoomOut(): void;
    reset(): void;
    zoomTo?(scale: number): void;
    fitContainer?(): void;
    fitWidth?(): void;
    getState?(): ZoomState;
  };
  selectionTool?: {
    toggle(): void;
    getState?(): SelectionToolState;
    setActive?(active: boolean): void;
  };
}
