import { useMemo } from 'react';
import { AgenticMarkdownCore } from './agentic-markdown-core';
import { PlainCodeBlockHighlighter } from './elements/code-shell';
import { MermaidFallback, TexFallback } from './elements/fallbacks';
import { PlainImage } from './elements/plain-image';
import type { AgenticMarkdownProps } from './markdown-props';
import { lazySlot, slotModule } from './render/lazy-slot';
import type { CodeBlockHighlighterProps, ImageProps, MermaidProps, TexProps } from './slot-types';

const tex = slotModule<TexProps>(async () => (await import('./elements/tex')).Tex);
const diagram = slotModule<MermaidProps>(
  async () => (await import('./diagram/mermaid-diagram')).MermaidDiagram,
);
const highlighter = slotModule<CodeBlockHighlighterProps>(
  async () => (await import('./elements/code-block-highlighter')).CodeBlockHighlighter,
);
const lightbox = slotModule<ImageProps>(
  async () => (await import('@agent-ui/file-viewer/viewers/markdown/image-lightbox')).ImageLightbox,
);

/** Renders markdown that may still be streaming. Formulas, diagrams, code colours and the lightbox load on first use. */
export function AgenticMarkdown({ slots, retryTimes, retryInterval, ...core }: AgenticMarkdownProps) {
  const lazySlots = useMemo(() => {
    const settings = { retryTimes, retryInterval };
    return {
      Tex: lazySlot(tex, TexFallback, settings),
      Mermaid: lazySlot(diagram, MermaidFallback, settings),
      CodeBlockHighlighter: lazySlot(highlighter, PlainCodeBlockHighlighter, settings),
      Image: lazySlot(lightbox, PlainImage, settings),
    };
  }, [retryTimes, retryInterval]);
  return <AgenticMarkdownCore {...core} slots={{ ...lazySlots, ...slots }} />;
}
