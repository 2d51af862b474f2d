import { wait } from '@shared/wait';
import { useLayoutEffect, useRef } from 'react';
import { followLink } from '../../paged/disarm-content';

/** A rendered document with the style sheets that apply to it. */
export interface ShadowContent {
  root: HTMLElement;
  sheets: CSSStyleSheet[];
}

/** How many paragraphs and tables are laid out in one task. */
const BLOCKS_PER_TASK = 250;

/** Shows a document in a shadow root, so that its styles and ids don't reach the application. */
export function ShadowContentView({ content }: { content: ShadowContent }) {
  const host = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const { root, sheets } = content;
    const shadow = host.current!.shadowRoot ?? host.current!.attachShadow({ mode: 'open' });
    shadow.adoptedStyleSheets = sheets;
    const showRest = holdBackBlocks(root);
    shadow.append(root);
    const shown = new AbortController();
    void showRest(shown.signal);
    root.addEventListener('click', followLink);
    return () => {
      shown.abort();
      root.removeEventListener('click', followLink);
      root.remove();
      // Chromium keeps a detached shadow root alive for as long as it has adopted sheets.
      shadow.adoptedStyleSheets = [];
    };
  }, [content]);
  return <div ref={host} />;
}

/**
 * Takes all but the first blocks out of a long document. The returned function puts them back in slices, so
 * that the browser never lays out all of them at once, or at once when the signal aborts.
 */
function holdBackBlocks(root: HTMLElement): (signal: AbortSignal) => Promise<void> {
  const articles = root.localName === 'article' ? [root] : [...root.querySelectorAll('article')];
  const held = articles
    .flatMap((article) => [...article.children].map((block) => ({ article, block })))
    .slice(BLOCKS_PER_TASK);
  for (const { block } of held) block.remove();

  return async (signal) => {
    const showNext = (count: number) => {
      for (const { article, block } of held.splice(0, count)) article.append(block);
    };
    signal.addEventListener('abort', () => showNext(held.length));
    while (held.length > 0) {
      await wait();
      showNext(BLOCKS_PER_TASK);
      // Lays out this slice before the next one is added.
      root.getBoundingClientRect();
    }
  };
}
