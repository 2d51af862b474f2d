import { useSyncExternalStore } from 'react';
import type { Observable } from './value-store';

export function useObservable<T>({ subscribe, getSnapshot }: Observable<T>): T {
  return useSyncExternalStore(subscribe, getSnapshot, getSnapshot);
}
