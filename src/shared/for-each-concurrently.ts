/** Starts the items in order, with at most `limit` running at a time. Rejects with the first failure. */
export async function forEachConcurrently<Item>(
  items: Iterable<Item>,
  limit: number,
  work: (item: Item, index: number) => Promise<unknown>,
): Promise<void> {
  // The workers share one iterator, so each item is taken once.
  const queue = [...items].entries();
  const takeItems = async () => {
    for (const [index, item] of queue) await work(item, index);
  };
  await Promise.all(Array.from({ length: limit }, takeItems));
}
