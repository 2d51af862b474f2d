import { useUiLocale } from '@ui-base/language/locale-context';
import { useCommandLabels } from '../command-view-context';
import type { LinkMode } from '../links/find-links';
import { LinkedText } from '../links/linked-text';

/** The browser needs seconds to lay out more, and a few times as much ends the page with all its records. */
const SHOWN_LENGTH = 1_000_000;

/** The text of a command's output, of which a very long one shows only the beginning. */
export function OutputText({ text, mode }: { text: string; mode: LinkMode }) {
  const labels = useCommandLabels();
  const locale = useUiLocale();
  if (text.length <= SHOWN_LENGTH) return <LinkedText text={text} mode={mode} />;
  const shown = SHOWN_LENGTH.toLocaleString(locale);
  const total = text.length.toLocaleString(locale);
  return (
    <>
      <LinkedText text={text.slice(0, SHOWN_LENGTH)} mode={mode} />
      <span className="kx-command-console__muted">{`\n${labels.cutOutput(shown, total)}`}</span>
    </>
  );
}
