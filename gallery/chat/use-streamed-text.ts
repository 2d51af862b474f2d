import { useEffect, useState } from 'react';

const PIECE_LENGTH = 30;

/** Returns a growing start of `text`: one more piece in each frame while `running`. */
export function useStreamedText(text: string, running: boolean): string {
  const [length, setLength] = useState(0);
  const isDue = running && length < text.length;
  useEffect(() => {
    if (!isDue) return;
    let frame = requestAnimationFrame(function next() {
      setLength((current) => current + PIECE_LENGTH);
      frame = requestAnimationFrame(next);
    });
    return () => cancelAnimationFrame(frame);
  }, [isDue]);
  return text.slice(0, length);
}
