import type { TextSearchResult } from '@aiden0z/pptx-renderer';
import {
  annotationBorderColor,
  annotationFillColor,
  readAnnotationTheme,
} from '../../annotations/annotation-theme';
import { useViewerPrefix } from '../../config/use-viewer-config';
import type { ViewerAnnotation } from '../../viewer-selection';

interface SlideAnnotationsProps {
  annotations: readonly ViewerAnnotation[];
  slideIndex: number;
  /** The element whose annotation theme applies. */
  themeSource: Element | null;
}

/** Frames the annotated shapes of one slide. An anchor is a result of the renderer's text search. */
export function SlideAnnotations({ annotations, slideIndex, themeSource }: SlideAnnotationsProps) {
  const className = `${useViewerPrefix()}-pptx__annotation`;
  return annotations.map(({ id, anchor, color }) => {
    const bounds = boundsOn(slideIndex, anchor);
    if (!bounds) return null;
    const theme = readAnnotationTheme(themeSource);
    const style = {
      left: bounds.x,
      top: bounds.y,
      width: bounds.w,
      height: bounds.h,
      background: annotationFillColor(color, theme),
      borderColor: annotationBorderColor(color, theme),
    };
    return <div key={id} className={className} style={style} aria-hidden />;
  });
}

function boundsOn(slideIndex: number, anchor: unknown) {
  const result = anchor as Partial<TextSearchResult> | null | undefined;
  const namesShape = typeof result?.nodeId === 'string' && typeof result.nodePath === 'string';
  return namesShape && result.slideIndex === slideIndex ? result.bounds : undefined;
}
