import { useEffect } from 'react';

/** Makes the browser ask before the window closes or reloads, for text that is kept nowhere else. */
export function useCloseQuestion(hasUnsavedText: boolean): void {
  useEffect(() => {
    if (!hasUnsavedText) return;
    const ask = (event: BeforeUnloadEvent) => event.preventDefault();
    window.addEventListener('beforeunload', ask);
    return () => window.removeEventListener('beforeunload', ask);
  }, [hasUnsavedText]);
}
