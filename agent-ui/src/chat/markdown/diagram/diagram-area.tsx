import { classNames } from '@ui-base/text/class-names';
import type { RenderResult } from 'mermaid';
import {
  type MouseEvent,
  type PointerEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { useMarkdownRenderContext } from '../render-context';
import type { MermaidProps } from '../slot-types';
import { diagramTitle } from './diagram-title';
import type { DiagramView } from './diagram-view';
import { useWheelZoom } from './use-wheel-zoom';
import { withoutRemoteImages } from './without-remote-images';

interface DiagramAreaProps {
  result: RenderResult;
  code: string;
  pending: boolean;
  interactive: boolean;
  remoteImages: boolean;
  view: DiagramView;
  contentRef: RefObject<HTMLDivElement | null>;
  children: ReactNode;
  onViewChange(change: (view: DiagramView) => DiagramView): void;
  onFollowLink: MermaidProps['onFollowLink'];
}

/** The rendered diagram, which the wheel zooms and the pointer drags. */
export function DiagramArea({
  result,
  code,
  pending,
  interactive,
  remoteImages,
  view,
  contentRef,
  children,
  onViewChange,
  onFollowLink,
}: DiagramAreaProps) {
  const { prefix, translate } = useMarkdownRenderContext();
  const label = diagramTitle(code) ?? translate.mermaidDiagramTitle;
  const area = useRef<HTMLDivElement>(null);
  const [drag, setDrag] = useState<{ pointerId: number; x: number; y: number }>();
  const markup = useMemo(
    () => ({ __html: remoteImages ? result.svg : withoutRemoteImages(result.svg) }),
    [result, remoteImages],
  );

  useEffect(() => {
    const content = contentRef.current;
    if (!content) return;
    result.bindFunctions?.(content);
    content.querySelector('svg')?.setAttribute('aria-label', label);
  }, [result, label, contentRef]);

  useWheelZoom(area, interactive, onViewChange);

  const startDrag = (event: PointerEvent) => {
    if (!interactive || event.button !== 0 || linkAt(event)) return;
    event.currentTarget.setPointerCapture(event.pointerId);
    setDrag({ pointerId: event.pointerId, x: event.clientX - view.x, y: event.clientY - view.y });
  };
  const moveDrag = ({ pointerId, clientX, clientY }: PointerEvent) => {
    if (pointerId === drag?.pointerId)
      onViewChange(({ zoom }) => ({ zoom, x: clientX - drag.x, y: clientY - drag.y }));
  };
  const followLink = (event: MouseEvent<HTMLElement>) => {
    const link = linkAt(event);
    if (!link) return;
    const href = link.getAttribute('href') ?? link.getAttribute('xlink:href');
    if (href && event.button === 0) onFollowLink?.(event, href);
    // Left to the browser, the link would replace our own page.
    event.preventDefault();
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: the clicks come from the links inside, also by keyboard
    <div
      ref={area}
      className={classNames(
        `${prefix}__mermaid`,
        interactive && `${prefix}__mermaid--interactive`,
        drag && `${prefix}__mermaid--dragging`,
      )}
      aria-busy={pending}
      data-copy-text={code}
      onPointerDown={startDrag}
      onPointerMove={moveDrag}
      onLostPointerCapture={() => setDrag(undefined)}
      onClick={followLink}
      onAuxClick={followLink}
    >
      <div
        className={`${prefix}__mermaid-viewport`}
        style={{ transform: `translate(${view.x}px, ${view.y}px) scale(${view.zoom})` }}
      >
        <div
          ref={contentRef}
          className={`${prefix}__mermaid-graph-content`}
          // biome-ignore lint/security/noDangerouslySetInnerHtml: mermaid sanitises its output at the strict security level
          dangerouslySetInnerHTML={markup}
        />
      </div>
      {children}
    </div>
  );
}

function linkAt(event: MouseEvent): Element | null {
  return (event.target as Element).closest('a');
}
