/*
 * Keeps removed notices in the list, marked as leaving, until the caller reports with `forget`
 * that their animation is over.
 */
import type { NoticeData } from '@workspace-ui/context/notice-data';
import { useState } from 'react';

interface ShownNotice {
  notice: NoticeData;
  isLeaving: boolean;
}

/** Returns the notices of a list, plus recently removed ones while they animate out. */
export function useLeavingNotices(notices: readonly NoticeData[]) {
  const [state, setState] = useState(() => ({ notices, shown: merge([], notices) }));
  let { shown } = state;
  // Updates state while rendering, so the caller must pass the same array when React repeats the
  // render, or it loops.
  if (state.notices !== notices) {
    shown = merge(shown, notices);
    setState({ notices, shown });
  }
  // Spares a notice that has returned meanwhile.
  const forget = (id: string) =>
    setState((latest) => ({
      ...latest,
      shown: latest.shown.filter(({ notice, isLeaving }) => !isLeaving || notice.id !== id),
    }));
  return { shown, forget };
}

/** A leaving notice retains its position. */
function merge(before: readonly ShownNotice[], notices: readonly NoticeData[]): ShownNotice[] {
  const after = notices.map((notice) => ({ notice, isLeaving: false }));
  // From [a, b, c] to [a, c], b goes back in at index 1.
  for (const [index, { notice }] of before.entries()) {
    if (!notices.some(({ id }) => id === notice.id)) after.splice(index, 0, { notice, isLeaving: true });
  }
  return after;
}
