import { useEscapeLayer } from '@ui-base/controls/floating/escape-layers';
import { useSurfaceActive } from '@ui-base/surface/surface-active';
import { Image } from 'antd';
import { useViewerConfig } from '../../config/use-viewer-config';

interface ImagePreviewProps {
  src: string;
  alt: string | undefined;
  className?: string;
  onClose(): void;
}

/** Shows one picture over the whole window, with zoom and rotation, for as long as it is mounted. */
export function ImagePreview({ src, alt, className, onClose }: ImagePreviewProps) {
  const { getPopupContainer } = useViewerConfig();
  const isVisible = useSurfaceActive();
  useEscapeLayer(isVisible);
  return (
    <Image.PreviewGroup
      items={[{ src, alt }]}
      classNames={{ popup: { root: className } }}
      preview={{
        open: isVisible,
        getContainer: () => getPopupContainer(),
        countRender: () => null,
        onOpenChange: (open) => {
          if (!open) onClose();
        },
      }}
    />
  );
}
