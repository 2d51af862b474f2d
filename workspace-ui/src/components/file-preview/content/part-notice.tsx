import { Button } from '@ui-base/controls/primitives/button';
import { useUiLocale } from '@ui-base/language/locale-context';
import type { SourcePart } from '../model/preview-source';
import { usePreviewTexts } from '../model/preview-texts';
import { useHasLasted } from '../states/use-has-lasted';

/** The rest of most files arrives sooner, and then no notice blinks below the text. */
const NOTICE_DELAY_MS = 500;

/** Says how much of a file is shown, and lets the user read a rest that doesn't come by itself. */
export function PartNotice({ part }: { part: SourcePart }) {
  const { lines, totalLines, rest, readRest, missingLine } = part;
  const text = usePreviewTexts();
  const locale = useUiLocale();
  const isLongWait = useHasLasted(rest === 'loading', NOTICE_DELAY_MS);
  if (rest === 'loading' && !isLongWait) return null;

  const extent =
    lines === undefined
      ? text.truncated
      : text.firstLines(lines.toLocaleString(locale), totalLines?.toLocaleString(locale));
  const reason = { loading: text.restLoading, large: text.restLarge, failed: text.restFailed };
  return (
    <p role="status" className="kx-file-preview__notice kx-file-preview__notice--truncated">
      <span>{extent}</span>
      {missingLine !== undefined && <b>{text.lineNotShown(missingLine.toLocaleString(locale))}</b>}
      {rest && <span>{reason[rest]}</span>}
      {readRest && (
        <Button size="small" variant="text" onClick={() => readRest()}>
          {rest === 'failed' ? text.retry : text.readRest}
        </Button>
      )}
    </p>
  );
}
