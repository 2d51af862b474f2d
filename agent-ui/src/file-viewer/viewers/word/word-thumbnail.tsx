import { useMemo, useState } from 'react';
import { useViewerPrefix } from '../../config/use-viewer-config';
import { useInnerSize } from '../../paged/use-inner-size';
import { ShadowContentView } from './shadow-content';

/** A scaled copy of a page that is already rendered. */
export function WordThumbnail({ page, sheets }: { page: HTMLElement; sheets: CSSStyleSheet[] }) {
  const [box, setBox] = useState<HTMLElement | null>(null);
  const scale = (useInnerSize(box)?.width ?? 0) / page.offsetWidth;
  const copy = useMemo(() => {
    const root = document.createElement('div');
    root.className = 'docx-wrapper';
    root.append(page.cloneNode(true));
    return { root, sheets };
  }, [page, sheets]);
  return (
    <div ref={setBox} className={`${useViewerPrefix()}-word__minimap-preview`} style={{ scale }}>
      <ShadowContentView content={copy} />
    </div>
  );
}
