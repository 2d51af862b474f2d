import { forEachConcurrently } from '@shared/for-each-concurrently';
import { uriBaseName } from '@shared/slash-paths';
import { recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { withSignal } from '@workspace-ui/client/request-options';
import type {
  TranscriptSegment,
  VideoDetails,
  VideoFrame,
} from '@workspace-ui/components/file-preview/model/preview-media';
import { readText } from '@workspace-ui/server/content';
import { isImageName, isVideoName } from '@workspace-ui/server/file-types';
import { downloadImageDataUrl } from './image-resolver';
import { listSiblingFiles } from './sibling-files';

/** The URIs of what the server has made from a video. */
export interface VideoArtifacts {
  metadata: string;
  frames: string[];
}

// The video waits for the listing, so a slow one is given up.
const LISTING_LIMIT_MS = 1500;
const FRAME_WORKERS = 4;

/** Looks for a transcript beside the video. With a second video in the directory, it could be that one's. */
export async function findVideoArtifacts(
  client: KxClient,
  uri: string,
  options?: RequestOptions,
): Promise<VideoArtifacts | undefined> {
  const limited = withSignal(options, AbortSignal.timeout(LISTING_LIMIT_MS));
  const files = await listSiblingFiles(client, uri, limited).catch(() => []);
  const metadata = files.find((file) => uriBaseName(file) === 'segment_info.json');
  const videos = files.filter(isVideoName).map(uriBaseName);
  if (!metadata || videos.length !== 1 || videos[0] !== uriBaseName(uri)) return undefined;
  return { metadata, frames: files.filter(isImageName) };
}

function parseSegmentInfo(text: string): TranscriptSegment[] {
  const stored = recordOrEmpty(JSON.parse(text)).audio_segments;
  if (!Array.isArray(stored)) throw new Error('Invalid video segment info');
  const isTime = (value: unknown): value is number => Number.isFinite(value);
  return stored
    .map(recordOrEmpty)
    .flatMap(({ start_time: startMs, end_time: endMs, content, speaker }) =>
      isTime(startMs) && isTime(endMs) && startMs >= 0 && endMs >= startMs && typeof content === 'string'
        ? [{ startMs, endMs, text: content, speaker: textOrNothing(recordOrEmpty(speaker).speaker_id) }]
        : [],
    )
    .sort((a, b) => a.startMs - b.startMs);
}

/** Publishes the details at once, again when the transcript has loaded, and again for each frame. */
export async function attachVideoDetails(
  client: KxClient,
  artifacts: VideoArtifacts,
  options: RequestOptions,
  publish: (details: VideoDetails) => void,
): Promise<void> {
  let details: VideoDetails = {
    segments: [],
    frames: artifacts.frames.map((id) => ({ id, name: uriBaseName(id) })),
    framesLoading: false,
    onLoadFrames: () => void loadFrames(),
    onFrameError(id, src) {
      if (details.frames.some((frame) => frame.id === id && frame.src === src)) {
        updateFrame(id, { src: undefined, failed: true });
      }
    },
  };

  function update(changes: Partial<VideoDetails>): void {
    details = { ...details, ...changes };
    if (!options.signal?.aborted) publish(details);
  }

  function updateFrame(id: string, changes: Partial<VideoFrame>): void {
    update({ frames: details.frames.map((frame) => (frame.id === id ? { ...frame, ...changes } : frame)) });
  }

  async function loadFrames(): Promise<void> {
    const queue = details.frames.filter((frame) => !frame.src);
    if (!queue.length || details.framesLoading) return;
    update({ framesLoading: true, frames: details.frames.map((frame) => ({ ...frame, failed: false })) });
    await forEachConcurrently(queue, FRAME_WORKERS, async (frame) => {
      if (options.signal?.aborted) return;
      const src = await downloadImageDataUrl(client, frame.id, options).catch(() => undefined);
      updateFrame(frame.id, { src, failed: src === undefined });
    });
    update({ framesLoading: false });
  }

  update({});
  update({ segments: parseSegmentInfo(await readText(client, artifacts.metadata, { raw: true }, options)) });
}
