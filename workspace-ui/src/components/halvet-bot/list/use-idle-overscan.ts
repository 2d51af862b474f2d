import { useEffect, useState } from 'react';

const AT_FIRST = 8;
const LIMIT = 200;
const STEP = 2;
/** Opening the conversation comes first. */
const START_MS = 1000;

/**
 * Returns how many rows to keep in the page beyond each edge of the screen. The browser can search and select
 * only those. Each costs a markdown render, so all but a few are added while the page is idle.
 */
export function useIdleOverscan(listKey: string, rowCount: number): number {
  const [state, setState] = useState({ listKey, rows: AT_FIRST });
  const rows = state.listKey === listKey ? state.rows : AT_FIRST;
  const isFull = rows >= Math.min(rowCount, LIMIT);
  useEffect(() => {
    if (isFull) return;
    let request = 0;
    const addWhenIdle = () => {
      request = requestIdleCallback(() => setState({ listKey, rows: rows + STEP }));
    };
    const timer = setTimeout(addWhenIdle, rows === AT_FIRST ? START_MS : 0);
    return () => {
      clearTimeout(timer);
      cancelIdleCallback(request);
    };
  }, [listKey, isFull, rows]);
  return rows;
}
