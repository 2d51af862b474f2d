import { useLayoutEffect, useRef } from 'react';
import { followLink } from '../../paged/disarm-content';

/** A rendered document with the style sheets that apply to it. */
export interface ShadowContent {
  root: HTMLElement;
  sheets: CSSStyleSheet[];
}

/** Shows a document in a shadow root, so that its styles and ids don't reach the application. */
export function ShadowContentView({ content }: { content: ShadowContent }) {
  const host = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const { root, sheets } = content;
    const shadow = host.current!.shadowRoot ?? host.current!.attachShadow({ mode: 'open' });
    shadow.adoptedStyleSheets = sheets;
    shadow.append(root);
    root.addEventListener('click', followLink);
    return () => {
      root.removeEventListener('click', followLink);
      root.remove();
      // Chromium keeps a detached shadow root alive for as long as it has adopted sheets.
      shadow.adoptedStyleSheets = [];
    };
  }, [content]);
  return <div ref={host} />;
}
