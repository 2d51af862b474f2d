/*
 * Draws the bar above a code block, with the language on the left and the actions on the right.
 * The buttons are built here, while `HeaderActions` decides which of them appear and where the
 * caller's own go. Copied and expanded states come from the owner through props; only the dark
 * setting has a local fallback.
 */
import { classNames } from '@ui-base/text/class-names';
import { useState } from 'react';
import { CheckIcon, ChevronDownIcon, CopyIcon, MoonIcon, SunIcon } from '../../chat-icons';
import { useMarkdownRenderContext } from '../render-context';
import { CodeBlockActionKey, type CodeBlockHeaderProps } from '../slot-types';
import { HeaderActions } from './header-actions';

/**
 * The order here is the order on screen, unless the caller's `actions` function returns another.
 */
const ACTION_KEYS = [CodeBlockActionKey.Copy, CodeBlockActionKey.DarkSwitch, CodeBlockActionKey.Expand];

export function CodeBlockHeader(props: CodeBlockHeaderProps) {
  const { language, code, loading, expanded = true, copied = false, onCopyClick, onCopyCode } = props;
  const { prefix, translate } = useMarkdownRenderContext();
  const [ownDark, setOwnDark] = useState(props.defaultDark ?? false);
  // A `dark` prop takes precedence; the local state matters only without one.
  const dark = props.dark ?? ownDark;
  const button = (title: string, modifier?: string | false) => ({
    title,
    'aria-label': title,
    className: classNames(`${prefix}__code-action`, `${prefix}__code-action--icon`, modifier),
  });
  // Both values derive from the effective setting, so the owner is told the opposite of what is on
  // screen, even if the local state differs.
  const switchColours = () => {
    setOwnDark(!dark);
    props.onDarkChange?.(!dark);
  };

  // Looked up by action key, so the keys must match `ACTION_KEYS`. For copying, `onCopyClick`
  // replaces `onCopyCode` here: `CodeBlock` passes both and calls `onCopyCode` itself after a
  // successful copy, so calling both would report it twice.
  const buttons = {
    [CodeBlockActionKey.Copy]: (
      <button
        type="button"
        {...button(
          copied ? translate.copiedTitle : translate.copyTitle,
          copied && `${prefix}__code-action--copied`,
        )}
        disabled={loading}
        onClick={() => (onCopyClick ? onCopyClick() : onCopyCode?.(code, language))}
      >
        {copied ? <CheckIcon /> : <CopyIcon />}
      </button>
    ),
    [CodeBlockActionKey.DarkSwitch]: (
      <button type="button" {...button(dark ? 'Light' : 'Dark')} onClick={switchColours}>
        {dark ? <SunIcon /> : <MoonIcon />}
      </button>
    ),
    [CodeBlockActionKey.Expand]: (
      <button
        type="button"
        {...button(expanded ? translate.collapseTitle : translate.expandTitle)}
        aria-expanded={expanded}
        onClick={() => props.onExpandToggle?.()}
      >
        <ChevronDownIcon
          className={classNames(`${prefix}__code-expand`, !expanded && `${prefix}__code-expand--collapsed`)}
        />
      </button>
    ),
  };
  return (
    <div
      className={classNames(`${prefix}__code-header`, expanded && `${prefix}__code-header--expanded`)}
      data-copy-skip=""
    >
      <div className={`${prefix}__code-header-left`}>
        {props.left}
        <span className={`${prefix}__code-language`}>{language || 'text'}</span>
      </div>
      <div className={`${prefix}__code-header-actions`}>
        <HeaderActions keys={ACTION_KEYS} buttons={buttons} actions={props.actions} />
      </div>
    </div>
  );
}
