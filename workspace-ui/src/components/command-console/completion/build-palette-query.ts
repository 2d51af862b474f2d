import type { CommandListEntry } from '../command-list-entry';
import { commandInputForms, commandNames, matchCommandPrefix } from './match-command-prefix';
import { rankCommands } from './rank-commands';

export interface PaletteQuery {
  /** The last word, which may be unfinished. */
  keyword: string;
  /** The words before the keyword, or "/" for a slash query. */
  scope?: string;
  matches: readonly CommandListEntry[];
  /** The palette opens without being asked for. */
  automatic?: boolean;
  /** Tab may open the palette. */
  canOpenPalette?: boolean;
  /** The typed words are the beginning of a command. */
  colorInput?: boolean;
  /** The leading words that all matches share, such as `kx session`. */
  prefixTarget?: string;
}

interface Form {
  command: CommandListEntry;
  text: string;
}

const EMPTY_QUERY: PaletteQuery = { keyword: '', matches: [] };

export const singleSpaced = (text: string): string => text.replace(/[ \t]+/g, ' ');

// Compares the lengths first, because `start` may be a long text that is compared with every command.
export const startsWithAnyCase = (text: string, start: string): boolean =>
  start.length <= text.length && text.toLowerCase().startsWith(start.toLowerCase());

/** Decides which commands the text may be the beginning of, and how they are offered. */
export function buildPaletteQuery(text: string, commands: readonly CommandListEntry[]): PaletteQuery {
  const isSlashQuery = text.trimStart().startsWith('/');
  const typed = singleSpaced(text.trimStart().slice(isSlashQuery ? 1 : 0));
  if (/[\r\n]/.test(text) || (!isSlashQuery && !typed)) return EMPTY_QUERY;

  const scopePrefix = typed.slice(0, typed.lastIndexOf(' ') + 1);
  const keyword = typed.slice(scopePrefix.length);
  const inScope = formsOf(commands, isSlashQuery).filter((form) => startsWithAnyCase(form.text, scopePrefix));
  const continuing = inScope.filter((form) => startsWithAnyCase(form.text, typed));
  if (!inScope.length) return EMPTY_QUERY;

  const match = matchCommandPrefix(text, commands);
  const isComplete = match && (!isSlashQuery || match.rest !== '');
  if (isComplete && !continuing.some((form) => form.text.length > typed.trimEnd().length)) return EMPTY_QUERY;

  const canContinue = continuing.length > 0;
  const rank = (forms: readonly Form[]) => rankForms(forms, keyword, scopePrefix.length);
  if (isSlashQuery) {
    return {
      keyword,
      scope: '/',
      automatic: true,
      matches: rank(scopePrefix && canContinue ? continuing : inScope),
    };
  }

  const query = {
    keyword,
    scope: scopePrefix.trimEnd(),
    colorInput: canContinue,
    matches: rank(canContinue ? continuing : inScope),
  };
  return keyword
    ? { ...query, ...sharedPrefix(typed, continuing) }
    : { ...query, canOpenPalette: canContinue };
}

const formsOf = (commands: readonly CommandListEntry[], isSlashQuery: boolean): Form[] =>
  commands
    .filter((command) => !command.hiddenFromSuggestions)
    .flatMap((command) =>
      (isSlashQuery ? commandNames(command) : commandInputForms(command)).map((form) => ({
        command,
        text: singleSpaced(form),
      })),
    );

function rankForms(forms: readonly Form[], keyword: string, scopeLength: number): CommandListEntry[] {
  const namesInScope = (command: CommandListEntry) =>
    forms.filter((form) => form.command === command).map(({ text }) => text.slice(scopeLength));
  return rankCommands(keyword, [...new Set(forms.map(({ command }) => command))], namesInScope);
}

/** Applies when the keyword is not the last word of any form, as in `k` or `kx ses`. */
function sharedPrefix(
  typed: string,
  forms: readonly Form[],
): Pick<PaletteQuery, 'prefixTarget' | 'canOpenPalette'> {
  const wordCount = typed.split(' ').length;
  const wordLists = forms.map(({ text }) => text.split(' '));
  if (!forms.length || wordLists.some((words) => words.length <= wordCount)) return {};
  const [first, ...others] = new Set(wordLists.map((words) => words.slice(0, wordCount).join(' ')));
  const prefixTarget = others.length ? undefined : first;
  return {
    prefixTarget,
    canOpenPalette: !prefixTarget || prefixTarget.toLowerCase() === typed.toLowerCase(),
  };
}
