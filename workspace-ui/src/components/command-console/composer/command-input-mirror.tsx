/*
 * Repeats the input's text with colours and links, and appends the completion and the argument
 * placeholders. `MirroredText` picks one of three renderings: a recognised command with its
 * arguments, the beginning of a command, or literal text.
 */
import type { CommandParameter } from '../command-list-entry';
import type { CommandCompletion } from '../completion/build-command-completion';
import type { InlineCompletion } from '../completion/inline-completion';
import { CommandWords } from '../links/command-words';
import { CommandArgumentLinks, LinkedText } from '../links/linked-text';

interface MirroredTextProps {
  text: string;
  completion: CommandCompletion;
  inline?: InlineCompletion;
}

/** Draws the input's text in colour, with what could follow it. The real input's text is transparent. */
export function CommandInputMirror({
  text,
  completion,
  inline,
  placeholders,
}: MirroredTextProps & { placeholders: readonly CommandParameter[] }) {
  // The placeholders need one space before them: `kx ls` gets it here, while `kx ls ` already ends
  // with one. With a completion the suffix stands in between, so the space is added whatever the
  // text ends with.
  return (
    <div className="kx-command-console__input-mirror">
      <MirroredText text={text} completion={completion} inline={inline} />
      {inline && (
        <span className="kx-command-console__input-completion" aria-hidden>
          {inline.suffix}
        </span>
      )}
      {placeholders.length > 0 && (
        <span className="kx-command-console__input-arguments" aria-hidden>
          {text.endsWith(' ') && !inline ? '' : ' '}
          {placeholders.map(({ label }) => label).join(' ')}
        </span>
      )}
      {/* An empty last line has no height of its own. */}
      {text.endsWith('\n') && <span aria-hidden>{'\u200b'}</span>}
    </div>
  );
}

function MirroredText({ text, completion: { activeInput: match, query }, inline }: MirroredTextProps) {
  // The whitespace is drawn separately because the prefix starts after it, and without it the
  // mirror would sit further left than the input's text.
  if (match) {
    return (
      <>
        {match.leadingWhitespace}
        <span className="kx-command-console__input-command" aria-hidden>
          <CommandWords text={match.prefix} name={match.command.name} />
        </span>
        <CommandArgumentLinks match={match} inEditor />
      </>
    );
  }
  // A slash query sets no `colorInput` and has no `activeInput` either, so `/li` is drawn as
  // literal text.
  if (!query.colorInput) return <LinkedText text={text} mode="literal" inEditor />;
  return (
    <span className="kx-command-console__input-command" aria-hidden>
      <CommandWords text={text} namespaceOnly={inline?.kind !== 'command'} />
    </span>
  );
}
