import { isShallowEqual, useShallowStable } from '@ui-base/state/use-shallow-stable';
import { useMemo, useState } from 'react';
import type { HalvetBotMessage, StreamingTurn } from '../model/bot-message';
import { type BotListItem, insertStreamingItem } from '../model/list-items';

/** Returns the rows of the list. A row keeps its identity while its messages do, so it isn't rendered again. */
export function useListItems(
  messages: readonly HalvetBotMessage[],
  streaming: StreamingTurn | undefined,
): BotListItem[] {
  const [cache] = useState(() => new WeakMap<HalvetBotMessage, BotListItem>());
  const items = useMemo(
    () =>
      insertStreamingItem(messages, streaming).map((item) => {
        const first = item.message.sources[0];
        if (!first) return item;
        const earlier = cache.get(first);
        if (earlier && isSameRow(earlier, item)) return earlier;
        cache.set(first, item);
        return item;
      }),
    [cache, messages, streaming],
  );
  return useShallowStable(items);
}

const isSameRow = (a: BotListItem, b: BotListItem): boolean =>
  a.showsTime === b.showsTime && isShallowEqual(a.message.sources, b.message.sources);
