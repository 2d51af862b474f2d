import type { Element } from 'hast';
import { Fragment, type ReactNode } from 'react';
import type { CodeBarSettings } from '../markdown-props';
import type { CodeBlockInfo } from './html-tree';
import { renderSlot, type TreeContext } from './render-slot';

const WITHOUT_BAR: CodeBarSettings = { finished: true, showCodeBar: false };
const OUTPUT_LANGUAGES = ['result', 'stderr', 'stdout'];

/** Renders adjacent code blocks, under one code bar if bars are on. */
export function renderCodeGroup(
  group: readonly CodeBlockInfo[],
  context: TreeContext,
  parents: readonly Element[],
): ReactNode {
  const { codeBarConfig = WITHOUT_BAR, eventCallbacks: events = {} } = context;
  const codeBlocks = group.map(({ code, language }) => ({ code, language }));
  const bar = typeof codeBarConfig === 'function' ? codeBarConfig({ codeBlocks }) : codeBarConfig;
  const headerless = bar.autoHideCodeHeaderLanguage?.length
    ? [bar.autoHideCodeHeaderLanguage].flat()
    : OUTPUT_LANGUAGES;
  const blocks = group.map(({ code, language, meta }, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the language can't be the key, since it changes while it streams in
    <Fragment key={index}>
      {renderSlot(context, 'CodeBlock', {
        language,
        code,
        meta,
        showHeader: !headerless.includes(language.toLowerCase()),
        loading: !bar.finished,
        showLineNumbers: context.showCodeLineNumbers,
        defaultExpanded: context.defaultCodeBlockExpanded,
        onCopyCode: events.onCopyCodeBlock,
        onPreview: (shown) => events.onCodeBlockPreview?.(shown, language),
        onShow: events.onCodeBlockShowEvent,
        parents,
      })}
    </Fragment>
  ));
  if (!bar.showCodeBar) return blocks;
  return renderSlot(context, 'CodeBar', {
    loading: !bar.finished,
    defaultExpand: bar.defaultExpand,
    showBar: true,
    expandedFinishedText: bar.expandedFinishedText,
    unExpandFinishedText: bar.unExpandFinishedText,
    codeBarLoadingText: bar.codeBarLoadingText,
    codeBlocks,
    onCodeBarExpandChange: (expanded) => events.onCodeBarExpandChange?.(expanded, group[0]!.language, 0),
    onCodeBarMounted: () => events.onCodeBarMounted?.(0),
    children: () => blocks,
    parents,
  });
}
