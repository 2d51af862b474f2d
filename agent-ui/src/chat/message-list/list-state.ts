import type { VirtualItem } from '@tanstack/react-virtual';
import type { KeyIndex } from './list-keys';
import type { MessageListProps, MessageListState } from './message-list-props';

export const STATE_VERSION = 1;

export function chooseRestoredState({
  listKey,
  initialState,
  stateStore,
}: Pick<MessageListProps<unknown>, 'listKey' | 'initialState' | 'stateStore'>): MessageListState | undefined {
  const fits = (state?: MessageListState) => state?.version === STATE_VERSION && state.listKey === listKey;
  return fits(initialState) ? initialState : [stateStore?.get(listKey)].find(fits);
}

/** Whether the state, rather than the initial target, decides where the list opens. */
export function decidesPosition(state: MessageListState | undefined, keys: KeyIndex): boolean {
  return state !== undefined && (state.atEnd || keys.indexOf(state.anchor?.itemKey) >= 0);
}

export function restoredMeasurements(
  state: MessageListState | undefined,
  layoutKey: unknown,
  keys: KeyIndex,
): VirtualItem[] {
  if (!state || !Object.is(state.layoutKey, layoutKey)) return [];
  return usableMeasurements(state.measurements, keys).map(({ itemKey: key, size }) => ({
    index: keys.indexOf(key),
    key,
    start: 0,
    size,
    end: size,
    lane: 0,
  }));
}

export function usableMeasurements(measurements: MessageListState['measurements'], keys: KeyIndex) {
  return measurements.filter(({ itemKey, size }) => keys.indexOf(itemKey) >= 0 && isUsableSize(size));
}

export function isUsableSize(size: number): boolean {
  return Number.isFinite(size) && size > 0;
}
