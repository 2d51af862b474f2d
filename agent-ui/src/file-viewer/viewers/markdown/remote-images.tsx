import { uriDisplayName } from '@ui-base/resource-uri/display-uri';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { createContext, useContext, useEffect, useMemo, useState } from 'react';
import { ImageOnClick } from '../../../chat/markdown/elements/image-on-click';
import { useMarkdownRenderContext } from '../../../chat/markdown/render-context';
import type { ImageProps } from '../../../chat/markdown/slot-types';
import type { ViewerTranslator } from '../../config/viewer-labels';
import { ImageLightbox } from './image-lightbox';
import type { MarkdownViewerOptions } from './markdown-options';

interface RemoteImages {
  /** Undefined until the host has answered. */
  areTrusted: boolean | undefined;
  /** Called by the first image from another server. */
  ask(): void;
  translate: ViewerTranslator;
}

const DIAGRAM_WITH_REMOTE_IMAGE = /\bimg\b[^\n]*\/\//i;

export const RemoteImagesContext = createContext<RemoteImages | undefined>(undefined);

/** Asks the host once whether a document's images from other servers may load by themselves. */
export function useRemoteImages(
  text: string,
  trustsImages: MarkdownViewerOptions['trustsImages'],
  translate: ViewerTranslator,
): RemoteImages {
  const [areTrusted, setTrusted] = useState(trustsImages ? undefined : true);
  const [isAsked, setAsked] = useState(false);
  const request = useStableCallback(async () => trustsImages?.() ?? true);
  useEffect(() => {
    if (!isAsked) return;
    let isWanted = true;
    const settle = (answer: boolean) => isWanted && setTrusted(answer);
    request().then(settle, () => settle(false));
    return () => {
      isWanted = false;
    };
  }, [isAsked, request]);
  const hasDiagram = text.includes('mermaid') && DIAGRAM_WITH_REMOTE_IMAGE.test(text);
  useEffect(() => {
    if (hasDiagram) setAsked(true);
  }, [hasDiagram]);
  return useMemo(() => ({ areTrusted, ask: () => setAsked(true), translate }), [areTrusted, translate]);
}

/** The `Image` slot of documents. */
export function DocumentImage(props: ImageProps) {
  const { areTrusted, ask, translate } = useContext(RemoteImagesContext)!;
  const { prefix } = useMarkdownRenderContext();
  const src = props.src ?? '';
  const server = remoteServerOf(src);
  useEffect(() => {
    if (server) ask();
  }, [server, ask]);

  const image = <ImageLightbox {...props} />;
  if (!server || areTrusted) return image;
  const { alt } = props.imageOptions ?? {};
  if (areTrusted === undefined) return alt;
  return (
    <ImageOnClick
      src={src}
      className={`${prefix}__image-button`}
      label={translate('markdown.showImage', { host: server, name: alt || uriDisplayName(src) })}
    >
      {image}
    </ImageOnClick>
  );
}

/** Reads the address as the browser does: `//host`, `https:host` and `/\host` lead to another server, too. */
function remoteServerOf(src: string): string | undefined {
  if (!URL.canParse(src, location.href)) return undefined;
  const { protocol, host } = new URL(src, location.href);
  return /^https?:$/.test(protocol) && host !== location.host ? host : undefined;
}
