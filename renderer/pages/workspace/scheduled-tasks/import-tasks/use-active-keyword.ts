import { useEffect, useState } from 'react';

const TYPING_PAUSE_MS = 500;

/** Returns the trimmed search text once typing has paused. Clearing the text takes effect at once. */
export function useActiveKeyword(searchKeyword: string): string {
  const [settled, setSettled] = useState('');
  if (settled && !searchKeyword.trim()) setSettled('');
  useEffect(() => {
    const timer = setTimeout(() => setSettled(searchKeyword.trim()), TYPING_PAUSE_MS);
    return () => clearTimeout(timer);
  }, [searchKeyword]);
  return settled;
}
