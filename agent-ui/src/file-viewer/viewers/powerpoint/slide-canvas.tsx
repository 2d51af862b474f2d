import { type PresentationData, renderSlide } from '@aiden0z/pptx-renderer';
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { useViewerPrefix } from '../../config/use-viewer-config';
import { disarmContent, followLink, openExternalLink } from '../../paged/disarm-content';

interface SlideCanvasProps {
  presentation: PresentationData;
  index: number;
  scale: number;
  /** Called for a link to another slide, with its number counted from 1. */
  onNavigate?(slide: number): void;
  /** Drawn over the slide, in slide units. */
  children?: ReactNode;
}

/** Draws one slide at its own size and scales the result, so that zooming never draws it again. */
export function SlideCanvas({ presentation, index, scale, onNavigate, children }: SlideCanvasProps) {
  const block = `${useViewerPrefix()}-pptx`;
  const host = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    const container = host.current!;
    const slide = renderSlide(presentation, presentation.slides[index]!, {
      pdfjs: false,
      onNavigate: ({ slideIndex, url }) =>
        slideIndex === undefined ? openExternalLink(url) : onNavigate?.(slideIndex + 1),
    });
    disarmContent(slide.element);
    // The library doesn't read the pictures' descriptions. Without an `alt`, their addresses would be read out.
    void slide.ready.then(() => {
      for (const picture of slide.element.querySelectorAll('img')) picture.alt = '';
    });
    slide.element.addEventListener('click', followLink);
    container.append(slide.element);
    return () => {
      slide.dispose();
      container.replaceChildren();
    };
  }, [presentation, index, onNavigate]);

  return (
    <div
      className={`${block}__canvas`}
      style={{ width: presentation.width, height: presentation.height, scale }}
    >
      <div ref={host} className={`${block}__shapes`} />
      {children}
    </div>
  );
}
