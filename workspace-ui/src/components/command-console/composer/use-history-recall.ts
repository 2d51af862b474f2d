import { useMemo, useState } from 'react';

interface Cursor {
  historyKey: string;
  /** 0 is the newest line. */
  offset: number;
  /** The user's own text from before the recall. */
  savedInput: string;
  shownText: string;
}

/** Steps through earlier lines, and back to the text that was being typed. */
export function useHistoryRecall(history: readonly { command: string }[], text: string) {
  const historyKey = useMemo(() => JSON.stringify(history.map(({ command }) => command)), [history]);
  const [stored, setCursor] = useState<Cursor>();
  const cursor = stored?.historyKey === historyKey && stored.shownText === text ? stored : undefined;

  return {
    isRecalling: cursor !== undefined,
    reset: () => setCursor(undefined),
    /** Moves one line back (1) or forward (-1), and returns the text to show. */
    step(direction: 1 | -1): string {
      const offset = Math.min((cursor?.offset ?? -1) + direction, history.length - 1);
      const savedInput = cursor?.savedInput ?? text;
      const shownText = history[history.length - 1 - offset]?.command ?? savedInput;
      setCursor(offset < 0 ? undefined : { historyKey, offset, savedInput, shownText });
      return shownText;
    },
  };
}
