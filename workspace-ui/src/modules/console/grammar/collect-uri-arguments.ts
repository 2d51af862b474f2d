import { ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import type { UriRange } from '@workspace-ui/components/command-console/command-list-entry';
import type { ArgumentSpec } from './argument-spec';
import { CommandError } from './command-error';
import { parseCommandArguments, type ValueObserver } from './parse-command-arguments';
import { tokenizeCommand } from './tokenize-command';

/** Finds the URI arguments in a text that may be unfinished. A fault ends the search and keeps what was found. */
export function collectUriArguments(
  text: string,
  positional: readonly ArgumentSpec[],
  flags: readonly ArgumentSpec[],
): UriRange[] {
  // This runs for every key press, and splitting a long text into words takes a while.
  if (!text.includes(ROOT_URI)) return [];
  const ranges: UriRange[] = [];
  const collect: ValueObserver = ({ kind, name }, value, { positions }, offset) => {
    const isList = kind === 'uri-list' || kind === 'uri-or-list';
    if (!isList && kind !== 'uri' && name !== 'uri') return;
    let pieceStart = offset;
    for (const piece of isList ? value.split(',') : [value]) {
      const uri = piece.trim();
      if (uri.startsWith(ROOT_URI)) {
        const first = pieceStart + piece.indexOf(uri);
        ranges.push({ start: positions[first]!, end: positions[first + uri.length - 1]! + 1, uri });
      }
      pieceStart += piece.length + 1;
    }
  };
  try {
    parseCommandArguments(tokenizeCommand(text), positional, flags, collect);
  } catch (error) {
    if (!(error instanceof CommandError)) throw error;
  }
  return ranges;
}
