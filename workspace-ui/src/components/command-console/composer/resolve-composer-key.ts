/*
 * Maps a key press and a snapshot of the editor to an action, without carrying it out. While the
 * palette lists options, they come before submitting on Enter and before the history on the
 * arrows. Tab and Enter share `takeOption`, so both choose a command by the same order.
 */
import type { CommandListEntry } from '../command-list-entry';
import type { CommandCompletion } from '../completion/build-command-completion';
import type { InlineCompletion } from '../completion/inline-completion';
import { commandInputText, keepsTypedPrefix, matchCommandPrefix } from '../completion/match-command-prefix';

export type KeyPress = Pick<KeyboardEvent, 'key' | 'shiftKey' | 'ctrlKey' | 'altKey' | 'metaKey'>;

export interface EditorState {
  text: string;
  selectionStart: number;
  selectionEnd: number;
  completion: CommandCompletion;
  inline?: InlineCompletion;
  activeIndex: number;
  hasHistory: boolean;
  /** The text is an unedited line from the history. */
  isRecalling: boolean;
}

export type KeyAction =
  | { type: 'swallow' | 'dismiss' | 'open-palette' | 'submit' }
  | { type: 'set-text'; text: string }
  | { type: 'highlight'; index: number }
  | { type: 'recall'; step: 1 | -1 };

const SWALLOW: KeyAction = { type: 'swallow' };

/** Decides what a key does in the command input. Returns nothing for a key that the browser should handle. */
export function resolveComposerKey(press: KeyPress, state: EditorState): KeyAction | undefined {
  const hasModifier = press.shiftKey || press.ctrlKey || press.altKey || press.metaKey;
  // A selection that starts at the end of the text has no room to be anything but a caret, so the
  // end needs no check.
  const isAtEnd = state.selectionStart === state.text.length;
  switch (press.key) {
    case 'Tab':
      // In an empty input Tab moves the focus, or else it could never leave by Tab.
      if (hasModifier || !state.text) return undefined;
      return isAtEnd ? onTab(state) : SWALLOW;
    case 'Escape':
      return state.inline || state.completion.showSuggestions ? { type: 'dismiss' } : undefined;
    case ' ':
      return isAtEnd ? onSpace(state, hasModifier) : undefined;
    case 'ArrowUp':
    case 'ArrowDown':
      return onArrow(press, state);
    case 'Enter':
      if (press.shiftKey) return undefined;
      // An open palette without options doesn't hold Enter back, and the text is submitted. If
      // there are options but none can be chosen, the key is swallowed and nothing is sent.
      return listedOptions(state).length ? (takeOption(state) ?? SWALLOW) : { type: 'submit' };
    default:
      return undefined;
  }
}

const listedOptions = ({ completion }: EditorState) => (completion.showSuggestions ? completion.options : []);

const setText = (text: string): KeyAction => ({ type: 'set-text', text });

const startCommand = (command: CommandListEntry) => setText(`${commandInputText(command)} `);

function onTab(state: EditorState): KeyAction {
  const { inline, completion } = state;
  if (inline?.kind === 'prefix') return setText(inline.value);
  // Once the palette is open, a further Tab skips this step and takes an option.
  if (completion.query.canOpenPalette && !completion.showSuggestions) return { type: 'open-palette' };
  return takeOption(state) ?? (inline ? setText(inline.value) : SWALLOW);
}

function onSpace(state: EditorState, hasModifier: boolean): KeyAction | undefined {
  // The value of a prefix has no trailing space, so it is added here: `kx ses` becomes `kx session
  // `.
  if (state.inline?.kind === 'prefix' && !hasModifier) return setText(`${state.inline.value} `);
  // Only listed options are searched, so without them a space stays a plain space.
  const match = matchCommandPrefix(state.text, listedOptions(state));
  return match && !keepsTypedPrefix(match) ? startCommand(match.command) : undefined;
}

function takeOption(state: EditorState): KeyAction | undefined {
  const options = listedOptions(state);
  const best = state.completion.query.keyword ? options[0] : undefined;
  // The highlighted row wins, then a command that the text already names, then the best match. The
  // best match needs a keyword, so Enter after a lone `/` doesn't pick the first row.
  const chosen = options[state.activeIndex] ?? matchCommandPrefix(state.text, options)?.command ?? best;
  return chosen && startCommand(chosen);
}

function onArrow({ key, shiftKey }: KeyPress, state: EditorState): KeyAction | undefined {
  const { text, selectionStart, selectionEnd, activeIndex } = state;
  const isUp = key === 'ArrowUp';
  const count = listedOptions(state).length;
  if (count) {
    // Up wraps from both -1 and 0 to the last row. Down goes from -1 to 0, and with 3 rows from 2
    // to (2 + 1) % 3 = 0.
    const previous = activeIndex <= 0 ? count - 1 : activeIndex - 1;
    return { type: 'highlight', index: isUp ? previous : (activeIndex + 1) % count };
  }
  if (!state.hasHistory || shiftKey || selectionStart !== selectionEnd) return undefined;
  // Up recalls only from the first line, where no line break precedes the caret. Further down the
  // browser moves the caret.
  if (isUp) return text.slice(0, selectionStart).includes('\n') ? undefined : { type: 'recall', step: 1 };
  // Down needs an unedited history line and a caret on its last line, so a draft is not replaced.
  return state.isRecalling && !text.includes('\n', selectionStart) ? { type: 'recall', step: -1 } : undefined;
}
