import { focusManager } from '@tanstack/react-query';

/** By itself the cache refreshes only when a hidden page shows again. A window that loses the focus goes on. */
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
