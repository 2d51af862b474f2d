/*
 * Shows content as plain text where no richer rendering is available. The formula and diagram
 * versions also carry their source as copy text.
 */
import { classNames } from '@ui-base/text/class-names';
import { useMarkdownRenderContext } from '../render-context';
import type { MermaidProps, SlotsErrorFallbackProps, TexProps } from '../slot-types';

export function TexFallback({ tex, mode, className }: TexProps) {
  const { prefix } = useMarkdownRenderContext();
  const display = mode === 'display' && `${prefix}__math-fallback--display`;
  return (
    <code className={classNames(`${prefix}__math-fallback`, display, className)} data-copy-text={tex}>
      {tex}
    </code>
  );
}

/**
 * `MermaidDiagram` uses this too, for its source view, its preview and below its error message, so
 * changes show up there as well.
 */
export function MermaidFallback({ code, className }: MermaidProps) {
  const { prefix } = useMarkdownRenderContext();
  return (
    <pre className={classNames(`${prefix}__mermaid-fallback`, className)} data-copy-text={code}>
      <code className="language-mermaid">{code}</code>
    </pre>
  );
}

/**
 * Names only the kind of slot that failed; the message is fixed English and doesn't go through
 * `translate`.
 */
export function SlotsErrorFallback({ type }: SlotsErrorFallbackProps) {
  const { prefix } = useMarkdownRenderContext();
  return <span className={`${prefix}__slot-error`}>Failed to render {type}</span>;
}
