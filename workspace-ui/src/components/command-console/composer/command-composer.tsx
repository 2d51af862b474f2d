/*
 * Renders the command input in two layers: a mirror that draws the coloured text, and a textarea
 * that takes the keys. The text comes in as `value`, while the completion, the highlight and the
 * event handlers come from `editor`, and an edit leaves through `editor.change`. The component
 * also derives what assistive technology is told: the argument hints, the shortcuts and the
 * highlighted option of the palette.
 */
import '@ui-base/theme/visually-hidden.css';
import './command-composer.css';
import { classNames } from '@ui-base/text/class-names';
import { type ReactNode, type Ref, useId, useImperativeHandle } from 'react';
import { useCommandLabels } from '../command-view-context';
import { argumentPlaceholders } from '../completion/match-command-prefix';
import { CommandInputMirror } from './command-input-mirror';
import type { CommandEditor } from './use-command-editor';

export interface CommandComposerProps {
  ref: Ref<HTMLDivElement>;
  inputRef?: Ref<HTMLTextAreaElement>;
  editor: CommandEditor;
  value: string;
  disabled: boolean;
  busy: boolean;
  readOnly: boolean;
  /** Shown above the input. */
  children?: ReactNode;
}

export function CommandComposer({
  ref,
  inputRef,
  editor,
  value,
  disabled,
  busy,
  readOnly,
  children,
}: CommandComposerProps) {
  const id = useId();
  const labels = useCommandLabels();
  const { completion, inline, activeIndex, paletteId } = editor;
  // The editor already holds the ref of the textarea, so the caller's ref is filled with the same
  // element. React attaches the refs of child elements before this callback runs, and the textarea
  // is rendered in every state, hence the non-null assertion.
  useImperativeHandle(inputRef, () => editor.inputRef.current!, [editor.inputRef]);

  const match = completion.activeInput;
  // Only a bare command gets placeholders: `kx ls ` has a blank rest and gets them, while `kx ls
  // x` has begun its arguments and gets none.
  const placeholders = match && !match.rest.trim() ? argumentPlaceholders(match.command) : [];
  // The mirror hides its completion and placeholders from assistive technology, so they are put
  // into words here. Without a completion the first entry is undefined and is filtered out before
  // joining.
  const hints = [inline?.value, ...placeholders.map(({ label, description }) => `${label}: ${description}`)];
  // The palette renders its listbox only when there are options, so the aria attributes must not
  // refer to it in other cases.
  const listsOptions = completion.showSuggestions && completion.options.length > 0;
  const shortcuts = { '/': labels.allCommands, '↑': labels.historyCommands, '↵': labels.send };

  // Both `disabled` and `busy` lock the textarea, but only `disabled` shows the message that the
  // input is unavailable. The hint is a live region only for a prefix completion.
  return (
    <div
      ref={ref}
      className="kx-command-console__composer"
      data-disabled={disabled || busy ? '' : undefined}
      aria-busy={busy}
    >
      {children}
      <div className="kx-command-console__input-row">
        <label
          htmlFor={id}
          className={classNames('kx-command-console__input-label', value !== '' && 'kx-visually-hidden')}
        >
          {labels.placeholder}
        </label>
        <CommandInputMirror
          text={value}
          completion={completion}
          inline={inline}
          placeholders={placeholders}
        />
        <textarea
          ref={editor.inputRef}
          id={id}
          className="kx-command-console__input"
          name="command"
          rows={1}
          value={value}
          placeholder={labels.placeholder}
          disabled={disabled || busy}
          readOnly={readOnly}
          autoCapitalize="off"
          autoComplete="off"
          autoCorrect="off"
          spellCheck={false}
          enterKeyHint="send"
          aria-describedby={`${id}-shortcuts ${id}-hint`}
          aria-autocomplete={inline ? 'both' : 'list'}
          aria-haspopup="listbox"
          aria-controls={listsOptions ? paletteId : undefined}
          aria-activedescendant={listsOptions && activeIndex >= 0 ? `${paletteId}-${activeIndex}` : undefined}
          onChange={({ target }) => editor.change(target.value)}
          onKeyDown={editor.onKeyDown}
          onFocus={editor.onFocus}
        />
        <span
          id={`${id}-hint`}
          className="kx-command-console__input-hint-description kx-visually-hidden"
          aria-live={inline?.kind === 'prefix' ? 'polite' : undefined}
        >
          {hints.filter(Boolean).join('; ')}
        </span>
      </div>
      <div id={`${id}-shortcuts`} className="kx-command-console__shortcuts">
        {Object.entries(shortcuts).map(([key, text]) => (
          <span key={key} className="kx-command-console__shortcut">
            <kbd>{key}</kbd>
            {text}
          </span>
        ))}
      </div>
      {disabled && (
        <div className="kx-command-console__unavailable" role="status">
          {labels.unavailableMessage}
        </div>
      )}
    </div>
  );
}
