/*
 * Frames one code block and owns its expanded, dark and copied states. The header and highlighter
 * come from the slots, with built-in ones as defaults; both get the state as props, and the header
 * reports clicks back through callbacks. Each change is stored here first and then passed on to
 * the caller.
 */
import './code-block.css';
import { useCopy } from '@ui-base/copying/use-copy';
import { classNames } from '@ui-base/text/class-names';
import { useContext, useEffect, useState } from 'react';
import { MarkdownSlotsContext, useMarkdownRenderContext } from '../render-context';
import { CodeBlockActionKey, type CodeBlockProps, type HeaderAction } from '../slot-types';
import { CodeBlockHeader } from './code-block-header';
import { PlainCodeBlockHighlighter } from './code-shell';

const COPIED_MS = 1500;

/**
 * Passed to the header as its `actions` function, which receives the built-in actions and returns
 * those to show.
 */
const withoutDarkSwitch = (actions: HeaderAction[]) =>
  actions.filter(({ key }) => key !== CodeBlockActionKey.DarkSwitch);

export function CodeBlock(props: CodeBlockProps) {
  const { code, language, showHeader = true, showDarkSwitch = true, onCopyCode, onShow } = props;
  const { prefix, mode } = useMarkdownRenderContext();
  const slots = useContext(MarkdownSlotsContext);
  const Header = slots.CodeBlockHeader ?? CodeBlockHeader;
  const Highlighter = slots.CodeBlockHighlighter ?? PlainCodeBlockHighlighter;
  const [expanded, setExpanded] = useState(props.defaultExpanded ?? true);
  // `props.dark` is only the starting value, so later changes to it have no effect. While nothing
  // is chosen, the block follows the page's mode.
  const [chosenDark, setChosenDark] = useState(props.dark);
  const dark = chosenDark ?? mode === 'dark';
  const colours = dark ? 'dark' : 'light';
  // Matches a whole word between spaces: `a wrap` turns wrapping on, `nowrap` doesn't.
  const wraps = props.meta?.split(' ').includes('wrap');
  const { copied, copy } = useCopy(COPIED_MS);

  // Runs on mount and again when the language or the callback changes, so a caller that passes a
  // new function on each render is called each time.
  useEffect(() => void onShow?.(language), [onShow, language]);

  // The `kx-` class is added only where the block departs from the page, such as a dark block in
  // light mode. Collapsing unmounts the highlighter, so its cached state is built anew on
  // expanding.
  return (
    <div
      className={classNames(
        `${prefix}__code-block`,
        `${prefix}__code-block--${colours}`,
        colours !== mode && `kx-${colours}-colors`,
        wraps && `${prefix}__code-block--wrap`,
        props.className,
      )}
    >
      {showHeader && (
        <Header
          language={language}
          code={code}
          meta={props.meta}
          loading={props.loading ?? false}
          copied={copied}
          expanded={expanded}
          dark={dark}
          defaultDark={dark}
          actions={showDarkSwitch ? undefined : withoutDarkSwitch}
          onCopyCode={onCopyCode}
          onCopyClick={async () => {
            // Reported only if the copying succeeded.
            if (await copy(code)) onCopyCode?.(code, language);
          }}
          onExpandToggle={() => {
            setExpanded(!expanded);
            props.onExpandChange?.(!expanded);
          }}
          onDarkChange={(next) => {
            setChosenDark(next);
            props.onDarkChange?.(next);
          }}
        />
      )}
      {expanded && (
        <Highlighter
          code={code}
          language={language}
          dark={dark}
          showLineNumbers={props.showLineNumbers ?? false}
        />
      )}
    </div>
  );
}
