import { Button } from '@ui-base/controls/primitives/button';
import { fillPlaceholders } from '@workspace-ui/i18n/translate';
import { type ReactNode, useState } from 'react';
import { useMessageEnvironment } from './message-context';

/** Characters. Text that is drawn takes well over a hundred times its own memory, and the page has 4 GB. */
const STEP = 2_000_000;

interface LongTextProps {
  text: string;
  children(shown: string, isWhole: boolean): ReactNode;
}

/** Draws a very long text in steps, the next one on a click. */
export function LongText({ text, children }: LongTextProps) {
  const { texts, locale } = useMessageEnvironment();
  const [limit, setLimit] = useState(STEP);
  if (text.length <= limit) return children(text, true);
  const start = upToLineEnd(text, limit);
  return (
    <>
      {children(start, false)}
      <div className="kx-halvet-bot__text-rest">
        {fillPlaceholders(texts.textLimit, {
          shown: start.length.toLocaleString(locale),
          total: text.length.toLocaleString(locale),
        })}
        <Button size="small" onClick={() => setLimit(limit + STEP)}>
          {texts.loadMore}
        </Button>
      </div>
    </>
  );
}

function upToLineEnd(text: string, limit: number): string {
  const end = text.lastIndexOf('\n', limit);
  return text.slice(0, end > limit - STEP ? end : limit);
}
