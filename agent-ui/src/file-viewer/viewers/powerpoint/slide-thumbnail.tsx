import type { PresentationData } from '@aiden0z/pptx-renderer';
import { useState } from 'react';
import { useInnerSize } from '../../paged/use-inner-size';
import { SlideCanvas } from './slide-canvas';

export function SlideThumbnail({ presentation, index }: { presentation: PresentationData; index: number }) {
  const [box, setBox] = useState<HTMLElement | null>(null);
  const scale = (useInnerSize(box)?.width ?? 0) / presentation.width;
  return (
    <div ref={setBox}>
      <SlideCanvas presentation={presentation} index={index} scale={scale} />
    </div>
  );
}
