/** A rectangle in window coordinates. */
export interface SelectionRect {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** The user's selection. Each viewer has its own payload, named by `type`. */
export interface ViewerSelection {
  anchor?: { rects: SelectionRect[] };
  fileType: string;
  viewMode?: string;
  payload: { type: string; [field: string]: unknown };
}

/** Receives `null` when nothing is selected any more. */
export type EmitSelection = (selection: ViewerSelection | null) => void;

/** A highlight that the host asks a viewer to draw. */
export interface ViewerAnnotation {
  id: string;
  /** The shape depends on the viewer, which checks it before use. */
  anchor: unknown;
  color?: string;
  fileType: string;
  /** Without a view mode, the annotation shows in all of them. */
  viewMode?: string;
}
