import { alignStyle } from '@agent-ui/chat/markdown/render/element-props';
import type { ContainerSlotProps } from '@agent-ui/chat/markdown/slot-types';
import { useViewerConfig } from '@agent-ui/file-viewer/config/use-viewer-config';
import { headingSlug } from '@agent-ui/file-viewer/viewers/context-markdown/heading-slug';
import { textOrNothing } from '@ui-base/records/plain-object';
import { classNames } from '@ui-base/text/class-names';
import { createElement } from 'react';

const waitingDocuments = new Set<Element>();

/** A heading with an id, which in-page links scroll to: its own, or else one made from its text. */
export function MarkdownHeading({ node, className, children }: ContainerSlotProps) {
  const { prefixCls } = useViewerConfig();
  const id = textOrNothing(node?.properties.id);
  const attributes = id ? { id } : { ref: requestId, 'data-kx-slug-heading': '' };
  const classes = classNames(`${prefixCls}-markdown__heading`, className);
  return createElement(
    node?.tagName ?? 'h1',
    { ...attributes, className: classes, style: alignStyle(node) },
    children,
  );
}

/** The renderer converts a few blocks at a time, so only the page knows which headings repeat. */
function requestId(heading: Element | null): void {
  const root = heading?.closest('.kx-file-preview__viewer');
  if (!root || waitingDocuments.has(root)) return;
  waitingDocuments.add(root);
  queueMicrotask(() => {
    waitingDocuments.delete(root);
    assignIds(root);
  });
}

function assignIds(root: Element): void {
  const counts = new Map<string, number>();
  for (const heading of root.querySelectorAll('[data-kx-slug-heading]')) {
    const slug = headingSlug(heading.textContent);
    const repeats = counts.get(slug) ?? 0;
    counts.set(slug, repeats + 1);
    const id = `user-content-${slug}${repeats ? `-${repeats}` : ''}`;
    if (heading.id !== id) heading.id = id;
  }
}
