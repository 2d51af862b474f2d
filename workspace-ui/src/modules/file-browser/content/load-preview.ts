/*
 * Reads one node and hands what it finds to a callback. A directory gives its summary; for a file,
 * the name decides whether it is read as text or downloaded as binary data. Text files and videos
 * may be published several times, and each call carries a complete content that can replace the
 * one before. A failure to read the main content rejects the promise, so the caller has to handle
 * errors even after a first result.
 */
import { isSystemScopeUri } from '@ui-base/resource-uri/halvet-uri';
import type {
  LoadImageGallery,
  VideoDetails,
} from '@workspace-ui/components/file-preview/model/preview-media';
import { downloadResource } from '@workspace-ui/server/content';
import { isNonTextFileName, isVideoName } from '@workspace-ui/server/file-types';
import { isMarkdownFile } from '@workspace-ui/server/path-rules';
import { type BrowserFileEditing, createFileEditing, type FileEditingHost } from '../editing/file-editing';
import { createImageResolver } from '../media/image-resolver';
import { listSiblingImages } from '../media/sibling-files';
import { attachVideoDetails, findVideoArtifacts } from '../media/video-details';
import { isAiGeneratedPath } from '../reading/is-ai-generated-path';
import { type DirectorySummary, readDirectorySummary } from '../reading/read-directory-summary';
import { isWikiPage } from '../reading/read-file-content';
import { type PreviewText, type PreviewTextRequest, readPreviewText } from '../reading/read-preview-text';

type ResolveImage = (source: string) => Promise<string>;

/** The content that was read for a node. It holds no texts of the interface, so it outlasts a change of language. */
export type PreviewContent =
  | { kind: 'system-directory' }
  | { kind: 'directory'; summary: DirectorySummary; resolveImage: ResolveImage }
  | {
      kind: 'text';
      read: PreviewText;
      resolveImage: ResolveImage;
      /** False for a text that a model wrote. */
      trustsImages(): Promise<boolean>;
      editing?: BrowserFileEditing;
    }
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
  // Files are settled first, so the check for the system scope below concerns directories only.
  // Such a directory is published without any request.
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
  const { client, uri, options, editingHost, hintReader } = request;
  // Created outside the callback, so that all published versions of the text share one resolver.
  const resolveImage = createImageResolver(client, uri, false, options);
  await readPreviewText(request, (read) => {
    // Runs only when the preview asks. The path is checked first, and the wiki lookup, which may
    // need a request, is left for Markdown files that passed it. A plain '.txt' file outside the
    // generated paths is therefore trusted without a lookup.
    const trustsImages = async () =>
      !isAiGeneratedPath(uri, read.wiki) &&
      !(isMarkdownFile(uri) && (await isWikiPage(client, uri, options, hintReader)));
    // Made anew for each version, so that the editor works on the text that is published with it.
    const editing = createFileEditing(editingHost, read);
    publish({ kind: 'text', read, resolveImage, trustsImages, editing });
  });
}

async function loadBinaryFile(
  { client, uri, options }: PreviewRequest,
  publish: (content: PreviewContent) => void,
) {
  // Both requests run side by side, and a failure of either rejects the load. Files that aren't
  // videos skip the search.
  const [file, artifacts] = await Promise.all([
    downloadResource(client, uri, options),
    isVideoName(uri) ? findVideoArtifacts(client, uri, options) : undefined,
  ]);
  // A video without artifacts goes on to the end and is published like any other binary file.
  if (artifacts) {
    // Repeats the file each time, because a published content replaces the earlier one as a whole.
    const show = (videoDetails: VideoDetails) => publish({ kind: 'binary', file, videoDetails });
    // The video and its frames stay usable without the transcript.
    await attachVideoDetails(client, artifacts, options, show).catch(() => {});
    return;
  }
  // Nothing is listed yet: the request starts when the viewer calls this, under the signal of that
  // call. Whether it is offered depends on the type of the downloaded data and not on the file
  // name.
  const loadImageGallery: LoadImageGallery = (signal) => listSiblingImages(client, uri, options, signal);
  publish({
    kind: 'binary',
    file,
    loadImageGallery: file.type.startsWith('image/') ? loadImageGallery : undefined,
  });
}
