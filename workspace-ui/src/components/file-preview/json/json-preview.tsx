import '@agent-ui/syntax/token-colors.css';
import './json-preview.css';
import { tokenizeToLines } from '@agent-ui/syntax/tokenize-to-lines';
import { useVirtualizer } from '@tanstack/react-virtual';
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { ChevronRightIcon } from '@workspace-ui/icons/interface-icons';
import { type CSSProperties, memo, useMemo, useRef, useState } from 'react';
import { jsonPreviewLabels } from '../preview-texts';
import { type JsonFoldModel, visibleJsonLines } from './json-fold-model';

const LINE_HEIGHT = 20;

/** A JSON document as indented lines that fold. Only the lines near the viewport are rendered. */
export function JsonPreview({ model, fileName }: { model: JsonFoldModel; fileName?: string }) {
  useTranslationRevision();
  const scroller = useRef<HTMLElement>(null);
  const [collapsed, setCollapsed] = useState(model.defaultCollapsed);
  const lines = useMemo(() => visibleJsonLines(model, collapsed), [model, collapsed]);
  const getItemKey = useMemo(() => (index: number) => lines[index]?.lineNumber ?? index, [lines]);
  const virtualizer = useVirtualizer({
    count: lines.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => LINE_HEIGHT,
    getItemKey,
    overscan: 30,
  });
  const items = virtualizer.getVirtualItems();

  const toggle = (index: number) => {
    const next = new Set(collapsed);
    if (!next.delete(index)) next.add(index);
    setCollapsed(next);
  };

  return (
    <section
      ref={scroller}
      className="kx-file-preview__json"
      aria-label={fileName}
      data-file-preview-json="true"
      style={{ '--kx-json-gutter': `${String(model.lines.length).length}ch` } as CSSProperties}
    >
      <div style={{ height: virtualizer.getTotalSize(), paddingTop: items[0]?.start }}>
        {items.map(({ index, key }) => {
          const { lineNumber, text, depth, collapsedText } = lines[index]!;
          const isCollapsed = collapsed.has(lineNumber - 1);
          return (
            <div
              key={key}
              ref={virtualizer.measureElement}
              className="kx-file-preview__json-line"
              data-index={index}
              data-line={lineNumber}
            >
              <span className="kx-file-preview__json-gutter" aria-hidden="true">
                {lineNumber}
              </span>
              {collapsedText ? (
                <button
                  type="button"
                  className="kx-file-preview__json-toggle"
                  aria-expanded={!isCollapsed}
                  aria-label={jsonPreviewLabels[isCollapsed ? 'expandLine' : 'collapseLine'](lineNumber)}
                  onClick={() => toggle(lineNumber - 1)}
                >
                  <ChevronRightIcon width={12} height={12} />
                </button>
              ) : (
                <span className="kx-file-preview__json-toggle-spacer" />
              )}
              <JsonCode text={(isCollapsed && collapsedText) || text} depth={depth} />
            </div>
          );
        })}
      </div>
    </section>
  );
}

/** A long value wraps under its own key, not at the left edge. */
const JsonCode = memo(function JsonCode({ text, depth }: { text: string; depth: number }) {
  const segments = tokenizeToLines(text, 'json')?.flat();
  const indent = 2 * depth + 2;
  return (
    <code
      className="kx-file-preview__json-code"
      style={{ paddingLeft: `${indent}ch`, textIndent: `-${indent}ch` }}
    >
      {segments?.map((segment, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the segments of a line have no other identity
        <span key={index} className={['token', ...segment.types].join(' ')}>
          {segment.text}
        </span>
      )) ??
        (text || ' ')}
    </code>
  );
});
