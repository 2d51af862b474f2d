import { isHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import { Fragment, type ReactNode } from 'react';
import type { UriRange } from '../command-list-entry';
import type { CommandPrefixMatch } from '../completion/match-command-prefix';
import { ConsoleUriLink } from './console-uri-link';
import { findLinks, type LinkMode } from './find-links';

export interface LinkedTextProps {
  text: string;
  mode: LinkMode;
  /** The text mirrors the input, so assistive technology must not read it twice. */
  inEditor?: boolean;
  /** A text that begins with `halvet://` is one link, even with spaces in it. */
  wholeUri?: boolean;
}

export function LinkedText({ text, mode, inEditor, wholeUri }: LinkedTextProps) {
  if (wholeUri && isHalvetUri(text)) {
    return (
      <ConsoleUriLink uri={text} inEditor={inEditor}>
        {text}
      </ConsoleUriLink>
    );
  }
  const plain = (piece: string) => (inEditor ? mirroredPieces(piece) : piece);
  return linkRanges(text, findLinks(text, mode), plain, inEditor);
}

const PIECE_LENGTH = 1000;

/** The browser lays out one long inline box again for every key press, which takes seconds for 100,000 characters. */
function mirroredPieces(text: string): ReactNode[] {
  const pieces: ReactNode[] = [];
  for (let start = 0; start < text.length; ) {
    // The two halves of one character must stay in one piece.
    const cutsCharacter = (text.codePointAt(start + PIECE_LENGTH - 1) ?? 0) > 0xffff;
    const end = start + PIECE_LENGTH + (cutsCharacter ? 1 : 0);
    pieces.push(
      <span key={start} aria-hidden>
        {text.slice(start, end)}
      </span>,
    );
    start = end;
  }
  return pieces;
}

/** The text after a command's name, with its URI arguments linked as the parser reads them. */
export function CommandArgumentLinks({
  match: { command, rest },
  inEditor,
}: {
  match: CommandPrefixMatch;
  inEditor?: boolean;
}) {
  const between = (piece: string) => <LinkedText text={piece} mode="literal" inEditor={inEditor} />;
  return linkRanges(rest, command.resolveUriArguments?.(rest) ?? [], between, inEditor);
}

function linkRanges(
  text: string,
  ranges: readonly UriRange[],
  renderBetween: (piece: string) => ReactNode,
  inEditor?: boolean,
) {
  return (
    <>
      {ranges.map(({ start, end, uri }, index) => (
        <Fragment key={start}>
          {renderBetween(text.slice(ranges[index - 1]?.end ?? 0, start))}
          <ConsoleUriLink uri={uri} inEditor={inEditor}>
            {text.slice(start, end)}
          </ConsoleUriLink>
        </Fragment>
      ))}
      {renderBetween(text.slice(ranges.at(-1)?.end ?? 0))}
    </>
  );
}
