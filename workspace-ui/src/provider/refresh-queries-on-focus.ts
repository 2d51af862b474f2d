import { focusManager } from '@tanstack/react-query';

/**
 * Also refetches when the window regains the focus. By default the cache does so only when a hidden page
 * becomes visible.
 */
export function refreshQueriesOnFocus(): void {
  focusManager.setEventListener((onFocus) => {
    const listener = () => onFocus();
    window.addEventListener('focus', listener);
    document.addEventListener('visibilitychange', listener);
    return () => {
      window.removeEventListener('focus', listener);
      document.removeEventListener('visibilitychange', listener);
    };
  });
}
