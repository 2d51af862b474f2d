/*
 * Renders a menu into the popup container and keeps it placed at its anchor. Placement runs after
 * each render and again when the menu or the page body changes size.
 */
import './menus.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { useViewerConfig } from '@agent-ui/file-viewer/config/use-viewer-config';
import { useOutside } from '@ui-base/controls/floating/use-outside';
import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import { type MenuAnchor, placeMenu } from './place-menu';

interface MenuPopupProps {
  editorElement: HTMLElement;
  getAnchor(): MenuAnchor;
  /** Called for a press outside both the menu and the editor. */
  onDismiss(): void;
  children: ReactNode;
}

export function MenuPopup({ editorElement, getAnchor, onDismiss, children }: MenuPopupProps) {
  const className = useBlockClass('sender-menu');
  const { getPopupContainer } = useViewerConfig();
  const ref = useRef<HTMLDivElement>(null);
  const inside = useOutside(true, [ref, { current: editorElement }], onDismiss, { focus: false });
  // An effect event sees the latest `getAnchor`, so the observer below can be created once and
  // still use the current anchor.
  const place = useEffectEvent(() => ref.current && placeMenu(ref.current, getAnchor()));

  // Without a dependency list this runs after every render, before the browser paints, so the menu
  // doesn't visibly jump. `void` drops the result because an effect may return only a cleanup
  // function or nothing.
  useLayoutEffect(() => void place());
  useEffect(() => {
    // A custom menu may change its size without a render of this component.
    const observer = new ResizeObserver(() => place());
    observer.observe(ref.current!);
    observer.observe(document.body);
    return () => observer.disconnect();
  }, []);

  return createPortal(
    <div ref={ref} className={className} {...inside}>
      {children}
    </div>,
    getPopupContainer(),
  );
}
