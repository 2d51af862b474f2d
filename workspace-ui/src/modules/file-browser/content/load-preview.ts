import { isSystemScopeUri } from '@ui-base/resource-uri/halvet-uri';
import type {
  LoadImageGallery,
  VideoDetails,
} from '@workspace-ui/components/file-preview/model/preview-media';
import { downloadResource } from '@workspace-ui/server/content';
import { isNonTextFileName, isVideoName } from '@workspace-ui/server/file-types';
import { type BrowserFileEditing, createFileEditing, type FileEditingHost } from '../editing/file-editing';
import { createImageResolver } from '../media/image-resolver';
import { listSiblingImages } from '../media/sibling-files';
import { attachVideoDetails, findVideoArtifacts } from '../media/video-details';
import { type DirectorySummary, readDirectorySummary } from '../reading/read-directory-summary';
import { type PreviewText, type PreviewTextRequest, readPreviewText } from '../reading/read-preview-text';

type ResolveImage = (source: string) => Promise<string>;

/** The content that was read for a node. It holds no texts of the interface, so it outlasts a change of language. */
export type PreviewContent =
  | { kind: 'system-directory' }
  | { kind: 'directory'; summary: DirectorySummary; resolveImage: ResolveImage }
  | { kind: 'text'; read: PreviewText; resolveImage: ResolveImage; editing?: BrowserFileEditing }
  | { kind: 'binary'; file: Blob; loadImageGallery?: LoadImageGallery; videoDetails?: VideoDetails };

export interface PreviewRequest extends PreviewTextRequest {
  isDirectory: boolean;
  editingHost: FileEditingHost;
}

/** Reads a node for the preview. Publishes a first result as early as it can, and better ones as they arrive. */
export async function loadPreview(
  request: PreviewRequest,
  publish: (content: PreviewContent) => void,
): Promise<void> {
  const { client, uri, options, isDirectory } = request;
  if (!isDirectory)
    return isNonTextFileName(uri) ? loadBinaryFile(request, publish) : loadTextFile(request, publish);
  if (isSystemScopeUri(uri)) return publish({ kind: 'system-directory' });
  const summary = await readDirectorySummary(client, uri, options);
  publish({ kind: 'directory', summary, resolveImage: createImageResolver(client, uri, true, options) });
}

async function loadTextFile(
  request: PreviewRequest,
  publish: (content: PreviewContent) => void,
): Promise<void> {
  const { client, uri, options, editingHost } = request;
  const resolveImage = createImageResolver(client, uri, false, options);
  await readPreviewText(request, (read) =>
    publish({ kind: 'text', read, resolveImage, editing: createFileEditing(editingHost, read.wiki) }),
  );
}

async function loadBinaryFile(
  { client, uri, options }: PreviewRequest,
  publish: (content: PreviewContent) => void,
) {
  const [file, artifacts] = await Promise.all([
    downloadResource(client, uri, options),
    isVideoName(uri) ? findVideoArtifacts(client, uri, options) : undefined,
  ]);
  if (artifacts) {
    const show = (videoDetails: VideoDetails) => publish({ kind: 'binary', file, videoDetails });
    // The video and its frames stay usable without the transcript.
    await attachVideoDetails(client, artifacts, options, show).catch(() => {});
    return;
  }
  const loadImageGallery: LoadImageGallery = (signal) => listSiblingImages(client, uri, options, signal);
  publish({
    kind: 'binary',
    file,
    loadImageGallery: file.type.startsWith('image/') ? loadImageGallery : undefined,
  });
}
