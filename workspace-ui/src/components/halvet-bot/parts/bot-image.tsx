import { ImageOnClick } from '@agent-ui/chat/markdown/elements/image-on-click';
import type { ImageProps } from '@agent-ui/chat/markdown/slot-types';
import { ImageLightbox } from '@agent-ui/file-viewer/viewers/markdown/image-lightbox';
import { DOCUMENT_IMAGES } from '@agent-ui/file-viewer/viewers/markdown/markdown-options';
import { uriDisplayName } from '@ui-base/resource-uri/display-uri';
import { decodedResourceUri, isHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import { ResourceLink } from '@workspace-ui/components/resource-link/resource-link';
import { useClient } from '@workspace-ui/context/use-client';
import { downloadResource } from '@workspace-ui/server/content';
import { useEffect, useState } from 'react';
import { useMessageEnvironment } from './message-context';

/** A picture in a message. One from another server is loaded only on a click. */
export function BotImage(props: ImageProps) {
  const { texts, onOpenUri } = useMessageEnvironment();
  const { alt } = props.imageOptions ?? {};
  const src = props.src ?? '';
  const uri = isHalvetUri(src) ? decodedResourceUri(src) : undefined;
  const resourceAddress = useResourceAddress(uri);

  const address = uri ? resourceAddress : src;
  const image = <ImageLightbox {...props} src={address} imageOptions={{ ...DOCUMENT_IMAGES, alt }} />;
  if (resourceAddress || src.startsWith('data:')) return image;
  if (uri) {
    return (
      <ResourceLink uri={uri} onOpenUri={onOpenUri}>
        {alt || uriDisplayName(uri)}
      </ResourceLink>
    );
  }
  if (!/^https?:\/\//i.test(src) || !URL.canParse(src)) return alt;
  return (
    <ImageOnClick
      src={src}
      className="kx-halvet-bot__picture-link"
      label={texts.showPicture(alt || uriDisplayName(src), new URL(src).host)}
    >
      {image}
    </ImageOnClick>
  );
}

/** Downloads a resource, and returns an address for it while the component is mounted. */
function useResourceAddress(uri: string | undefined): string | undefined {
  const client = useClient('local');
  const [loaded, setLoaded] = useState<{ uri: string; address: string }>();
  useEffect(() => {
    if (!client || !uri) return;
    const controller = new AbortController();
    let address: string | undefined;
    downloadResource(client, uri, { signal: controller.signal }).then(
      (blob) => {
        if (controller.signal.aborted) return;
        address = URL.createObjectURL(blob);
        setLoaded({ uri, address });
      },
      // The link to the picture stays.
      () => undefined,
    );
    return () => {
      controller.abort();
      if (address) URL.revokeObjectURL(address);
    };
  }, [client, uri]);
  return loaded?.uri === uri ? loaded?.address : undefined;
}
