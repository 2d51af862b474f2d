/*
 * Works out the text to show after the typed text, and the text that accepting it gives. A prefix
 * shared by the query's matches comes first, and only without one does the option complete a whole
 * command.
 */
import type { CommandListEntry } from '../command-list-entry';
import { type PaletteQuery, singleSpaced, startsWithAnyCase } from './build-palette-query';
import {
  commandInputForms,
  commandInputText,
  commandNames,
  leadingWhitespaceOf,
} from './match-command-prefix';

export interface InlineCompletion {
  /** A `prefix` completes leading words such as `kx session`; a `command` completes a whole name. */
  kind: 'prefix' | 'command';
  /** Shown after the typed text. */
  suffix: string;
  /** The text after accepting the completion. */
  value: string;
}

export function inlineCompletion(
  text: string,
  { prefixTarget, keyword, automatic: isSlashQuery }: PaletteQuery,
  option: CommandListEntry | undefined,
  isPaletteShown: boolean,
): InlineCompletion | undefined {
  const leading = leadingWhitespaceOf(text);
  // Blanks are collapsed as in the query, so that the length fits the forms: `kx  se` becomes `kx
  // se`, and cutting 5 characters from `kx session` leaves `ssion`.
  const typed = singleSpaced(text.trimStart()).slice(isSlashQuery ? 1 : 0);
  if (prefixTarget) {
    const suffix = prefixTarget.slice(typed.length);
    return suffix ? { kind: 'prefix', suffix, value: leading + prefixTarget } : undefined;
  }
  if (!option || (!keyword && (!isPaletteShown || isSlashQuery))) return undefined;
  const forms = (isSlashQuery ? commandNames(option) : commandInputForms(option)).map(singleSpaced);
  const suffix = forms.find((form) => startsWithAnyCase(form, typed))?.slice(typed.length);
  // The value holds the standard text and not the form that matched: `/li` can show `st` for the
  // alias `list` and still give `kx ls `.
  return suffix ? { kind: 'command', suffix, value: `${leading}${commandInputText(option)} ` } : undefined;
}
