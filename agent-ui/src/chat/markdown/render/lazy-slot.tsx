import { wait } from '@shared/wait';
import { useObservable } from '@ui-base/state/use-observable';
import { ValueStore } from '@ui-base/state/value-store';
import { type ComponentType, useEffect } from 'react';

export interface RetrySettings {
  retryTimes?: number;
  retryInterval?: number | ((failedAttempt: number) => number);
}

/** A slot's module, shared by all renderers so that each later one has it in its first render. */
export interface SlotModule<Props> {
  load(): Promise<ComponentType<Props>>;
  loaded: ValueStore<ComponentType<Props> | undefined>;
}

export function slotModule<Props>(load: SlotModule<Props>['load']): SlotModule<Props> {
  return { load, loaded: new ValueStore<ComponentType<Props> | undefined>(undefined) };
}

/** Returns a component that loads the module on first use. `Fallback` stands in meanwhile, and for good if loading fails. */
export function lazySlot<Props extends object>(
  { load, loaded }: SlotModule<Props>,
  Fallback: ComponentType<Props>,
  settings: RetrySettings,
): ComponentType<Props> {
  let requested = false;
  return function LazySlot(props: Props) {
    useEffect(() => {
      if (requested || loaded.getSnapshot()) return;
      requested = true;
      void retry(load, settings).then((component) => component && loaded.set(component));
    }, []);
    const Slot = useObservable(loaded) ?? Fallback;
    return <Slot {...props} />;
  };
}

async function retry<T>(
  attempt: () => Promise<T>,
  { retryTimes = 5, retryInterval = 100 }: RetrySettings,
): Promise<T | undefined> {
  for (let index = 0; index < retryTimes; index++) {
    try {
      return await attempt();
    } catch {
      if (index === retryTimes - 1) break;
      await wait(typeof retryInterval === 'function' ? retryInterval(index) : retryInterval);
    }
  }
  return undefined;
}
