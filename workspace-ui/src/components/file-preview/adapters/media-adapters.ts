import { type FileSizeOptions, MIB } from '@agent-ui/file-viewer/admission/size-limits';
import { createSizePolicy } from '@agent-ui/file-viewer/admission/size-policy';
import type { AdapterContext, AdapterFactory } from '@agent-ui/file-viewer/viewer-adapter';
import {
  CONFIRM_PIXELS,
  declaredPixels,
  IMAGE_HEADER_BYTES,
  isImageHead,
  MAX_PIXELS,
} from '../media/image-dimensions';
import { isSvgBomb } from '../media/svg-bomb';

type SelectionToolOption = boolean | { enabled?: boolean; defaultActive?: boolean };

interface ImageAdapterOptions {
  fileSize?: FileSizeOptions;
  selectionTool?: SelectionToolOption;
}

const IMAGE_TYPES = {
  'image/png': 'png',
  'image/jpeg': 'jpg',
  'image/webp': 'webp',
  'image/gif': 'gif',
  'image/avif': 'avif',
  'image/svg+xml': 'svg',
};

const IMAGE_LIMITS = {
  softBytes: 50 * MIB,
  hardBytes: 100 * MIB,
  byExtension: { svg: { softBytes: 2 * MIB, hardBytes: 8 * MIB } },
};

export function createImageAdapter({ fileSize, selectionTool }: ImageAdapterOptions = {}): AdapterFactory {
  const extensions = ['png', 'apng', 'jpg', 'jpeg', 'webp', 'gif', 'avif', 'svg'];
  const policy = createSizePolicy(extensions, IMAGE_LIMITS, fileSize, undefined, {
    ...IMAGE_TYPES,
    'image/apng': 'apng',
  });
  return (context) => ({
    name: 'image',
    mode: 'content-based',
    match: { extensions, fileTypes: ['image'], mimeTypes: Object.keys(IMAGE_TYPES), sniff: isImageHead },
    resolveToolbarCapabilities: () => ({ page: false, search: false, zoom: false }),
    async assess(content, facts) {
      const bySize = await policy.assess(content, facts);
      if (bySize.mode === 'download') return bySize;
      if (policy.extensionFor(facts) === 'svg' && (await isSvgBomb(await content.getBlob()))) {
        return { mode: 'download', reason: 'oversized' };
      }
      const pixels = declaredPixels(await content.getHeadBytes(IMAGE_HEADER_BYTES));
      if (pixels <= CONFIRM_PIXELS) return bySize;
      return { mode: pixels > MAX_PIXELS ? 'download' : 'confirm', reason: 'oversized' };
    },
    async load() {
      const { createImageViewerComponent } = await import('@agent-ui/file-viewer/viewers/image/image-viewer');
      const { tool, emit } = resolveSelectionTool(selectionTool, context, ['区域选择', 'Region select']);
      return { Component: createImageViewerComponent({ selectionTool: tool }, emit) };
    },
  });
}

export function createMediaAdapter({
  selectionTool,
}: {
  selectionTool?: SelectionToolOption;
} = {}): AdapterFactory {
  return (context) => ({
    name: 'media',
    mode: 'reference-based',
    match: {
      extensions: ['mp4', 'mp3', 'wav'],
      fileTypes: ['video', 'audio'],
      mimeTypes: ['video/mp4', 'audio/mpeg', 'audio/mp3', 'audio/wav', 'audio/x-wav'],
    },
    // The video player has a full-screen button of its own.
    resolveToolbarCapabilities: ({ fileType }) => ({
      fullscreen: fileType !== 'video',
      page: false,
      search: false,
      zoom: false,
    }),
    async load() {
      const { createMediaViewerComponent } = await import('@agent-ui/file-viewer/viewers/media/media-viewer');
      const { tool, emit } = resolveSelectionTool(selectionTool, context, ['片段选择', 'Range select']);
      return { Component: createMediaViewerComponent({ selectionTool: tool }, emit) };
    },
  });
}

/** The tool is on only when the option asks for it and the host listens to selections. */
function resolveSelectionTool(
  option: SelectionToolOption | undefined,
  { emitSelection, locale }: AdapterContext,
  [chinese, english]: [string, string],
) {
  const { enabled = false, defaultActive = false } =
    typeof option === 'object' ? option : { enabled: option };
  const emit = enabled ? emitSelection : undefined;
  return {
    tool: { enabled: emit !== undefined, defaultActive, label: locale === 'zh-CN' ? chinese : english },
    emit,
  };
}
