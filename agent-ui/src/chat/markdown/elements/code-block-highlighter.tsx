/*
 * Highlights code that may still be growing, without tokenizing all of it on each change.
 * `useLineGroups` keeps the last groups in a ref, extends them as code arrives and corrects them
 * once the code stands still. Groups that stay the same keep their identity, which lets the
 * memoized `Lines` skip them.
 */
import '@agent-ui/syntax/token-colors.css';
import { ensureGrammar } from '@agent-ui/syntax/ensure-grammar';
import { registeredGrammar } from '@agent-ui/syntax/highlighter';
import { resolveSyntaxLanguage } from '@agent-ui/syntax/syntax-language';
import { memo, useEffect, useReducer, useRef } from 'react';
import { useMarkdownRenderContext } from '../render-context';
import type { CodeBlockHighlighterProps } from '../slot-types';
import { CodeShell } from './code-shell';
import { highlightGrowth, highlightWhole, type LineGroup } from './line-groups';

/** How long growing code must stand still before it is highlighted as a whole. */
const SETTLE_MS = 400;

export function CodeBlockHighlighter({ code, language, dark, showLineNumbers }: CodeBlockHighlighterProps) {
  const { prefix } = useMarkdownRenderContext();
  // A language that can't be resolved is used in lower case, and an empty one stays empty.
  const key = language && (resolveSyntaxLanguage({ fileType: language }) || language.toLowerCase());
  const groups = useLineGroups(code, key);
  return (
    <CodeShell code={code} language={key} dark={dark} showLineNumbers={showLineNumbers}>
      {groups.map((group, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a group is identified by its place in the code
        <Lines key={index} group={group} className={`${prefix}__code-lines`} />
      ))}
    </CodeShell>
  );
}

function useLineGroups(code: string, key: string): readonly LineGroup[] {
  const [, rerender] = useReducer((count: number) => count + 1, 0);
  // Falsy until the grammar is registered; the code is shown without its colours meanwhile.
  const grammar = registeredGrammar(key) && key;
  const cache = useRef<{ code: string; grammar?: string; groups: LineGroup[]; exact: boolean }>(undefined);
  // A grammar that has just arrived invalidates all groups, since they were made without it.
  if (!cache.current || cache.current.grammar !== grammar) {
    cache.current = { code, grammar, groups: highlightWhole(code, grammar), exact: true };
  } else if (cache.current.code !== code) {
    // Only the last group and what follows is redone: 45 lines form groups of 20, 20 and 5, and a
    // 46th line leaves the first two untouched.
    const groups = highlightGrowth(code, grammar, cache.current.groups);
    // A token can be cut only at a border between groups, so a single group needs no correction,
    // nor does code without a grammar.
    cache.current = { code, grammar, groups, exact: groups.length === 1 || !grammar };
  }
  const { current } = cache;

  useEffect(() => {
    // Registering a grammar changes no React state, so a rerender is forced to pick it up.
    if (!grammar) void ensureGrammar(key).then((loaded) => loaded && rerender());
  }, [grammar, key]);

  // Each change of the code makes a new cache entry, which restarts the wait. The corrected entry
  // is marked exact, so the effect then ends at once instead of looping.
  useEffect(() => {
    if (current.exact) return;
    const timer = setTimeout(() => {
      cache.current = {
        ...current,
        groups: highlightWhole(current.code, current.grammar, current.groups),
        exact: true,
      };
      rerender();
    }, SETTLE_MS);
    return () => clearTimeout(timer);
  }, [current]);

  return current.groups;
}

/**
 * Relies on groups not being mutated once they are cached, as it compares them by identity.
 */
const Lines = memo(function Lines({ group, className }: { group: LineGroup; className: string }) {
  return (
    <span className={className}>
      {group.segments.map(({ text, types }, index) =>
        types.length ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: a token is identified by its place in the group
          <span key={index} className={`token ${types.join(' ')}`}>
            {text}
          </span>
        ) : (
          text
        ),
      )}
    </span>
  );
});
