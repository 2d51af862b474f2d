/** An image in the folder of the image that is shown. */
export interface GalleryImage {
  /** The image's URI. */
  key: string;
  name: string;
  load(signal: AbortSignal): Promise<Blob>;
}

/** Lists the images of the folder, sorted by name. */
export type LoadImageGallery = (signal: AbortSignal) => Promise<readonly GalleryImage[]>;

export interface TranscriptSegment {
  startMs: number;
  endMs: number;
  text: string;
  speaker?: string;
}

export interface VideoFrame {
  id: string;
  name: string;
  /** An object URL, once the frame is loaded. */
  src?: string;
  failed?: boolean;
}

/** The transcript and the extracted frames that lie beside a video. */
export interface VideoDetails {
  /** Sorted by start time. */
  segments: readonly TranscriptSegment[];
  frames: readonly VideoFrame[];
  framesLoading: boolean;
  /** Loads every frame that has no `src`. */
  onLoadFrames(): void;
  onFrameError(id: string, src: string): void;
}
