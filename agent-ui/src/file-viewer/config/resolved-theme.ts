/*
 * Offers a DOM attribute as an observable value. The snapshot is read afresh on each call, so
 * nothing cached can go stale.
 */
import type { Observable } from '@ui-base/state/value-store';

export type ResolvedTheme = 'light' | 'dark';

const listeners = new Set<() => void>();
let observer: MutationObserver | undefined;

/** The application's theme, read from `data-theme` on the root element. All subscribers share one observer. */
export const resolvedTheme: Observable<ResolvedTheme> = {
  // A missing or unknown attribute value counts as light.
  getSnapshot: () => (document.documentElement.dataset.theme === 'dark' ? 'dark' : 'light'),

  subscribe(listener) {
    // The first subscriber starts the observation, and the last one to leave ends it.
    if (listeners.size === 0) {
      observer = new MutationObserver(notifyListeners);
      observer.observe(document.documentElement, { attributeFilter: ['data-theme'] });
    }
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
      if (listeners.size === 0) observer?.disconnect();
    };
  },
};

function notifyListeners(): void {
  // Iterates over a copy, so listeners may subscribe or unsubscribe while being notified.
  for (const listener of [...listeners]) listener();
}
