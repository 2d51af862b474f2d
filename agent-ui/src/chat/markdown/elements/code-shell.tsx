/*
 * Provides the frame that plain and highlighted code share, so both get the same markup, colours
 * and line numbers. `CodeShell` takes the rendered code as children but still needs the raw
 * `code`, to count the lines and to offer it as copy text.
 */
import { classNames } from '@ui-base/text/class-names';
import { memo, type ReactNode } from 'react';
import { useMarkdownRenderContext } from '../render-context';
import type { CodeBlockHighlighterProps } from '../slot-types';

export function PlainCodeBlockHighlighter({
  code,
  language,
  dark,
  showLineNumbers,
}: CodeBlockHighlighterProps) {
  return (
    <CodeShell code={code} language={language.toLowerCase()} dark={dark} showLineNumbers={showLineNumbers}>
      {code}
    </CodeShell>
  );
}

/** The frame and line numbers around plain or highlighted code. */
export function CodeShell({
  code,
  language,
  dark,
  showLineNumbers,
  children,
}: CodeBlockHighlighterProps & { children: ReactNode }) {
  const { prefix, mode } = useMarkdownRenderContext();
  const shell = `${prefix}__code-shell`;
  // An explicit `dark` wins, even when false; only a missing one falls back to the page's mode.
  const colours = (dark ?? mode === 'dark') ? 'dark' : 'light';
  return (
    <pre
      className={classNames(shell, `${shell}--${colours}`, showLineNumbers && `${shell}--with-line-numbers`)}
    >
      {showLineNumbers && (
        <LineNumbers className={`${prefix}__code-line-numbers`} count={code.split('\n').length} />
      )}
      <code
        className={classNames(`${prefix}__code-content`, language && `language-${language}`)}
        data-copy-text={code}
      >
        {children}
      </code>
    </pre>
  );
}

/**
 * Both props are primitives, so `memo` skips the list while a line grows and renders it only when
 * the count changes. Code that ends with a line feed gets a number for the empty last line.
 */
const LineNumbers = memo(function LineNumbers({ className, count }: { className: string; count: number }) {
  const numbers = Array.from({ length: count }, (_, index) => index + 1);
  return (
    <span className={className} aria-hidden="true" data-copy-skip="">
      {numbers.map((number) => (
        <span key={number}>{number}</span>
      ))}
    </span>
  );
});
