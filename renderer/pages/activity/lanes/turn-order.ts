import type { SessionDetail, SessionTurn } from '@shared/sessions';

export type TurnOrder = 'newest-first' | 'oldest-first';

export const DEFAULT_TURN_ORDER: TurnOrder = 'newest-first';

/** A turn with its chronological position, regardless of display order. */
export interface OrderedTurn {
  /** Stays the same while the session grows, even if turns before this one are no longer read. */
  key: string;
  chronologicalIndex: number;
  isLatestTurn: boolean;
  turn: SessionTurn;
  /** Missing after a gap, where it isn't known. */
  turnNumber?: number;
}

export const toggleTurnOrder = (order: TurnOrder): TurnOrder =>
  order === 'newest-first' ? 'oldest-first' : 'newest-first';

export function orderTurns(
  { turns, gaps = [] }: Pick<SessionDetail, 'turns' | 'gaps'>,
  order: TurnOrder,
): OrderedTurn[] {
  const firstGap = Math.min(...gaps, turns.length);
  const countByTime = new Map<string, number>();
  const ordered = turns.map((turn, index) => {
    const count = (countByTime.get(turn.startedAt) ?? 0) + 1;
    countByTime.set(turn.startedAt, count);
    return {
      key: `${turn.startedAt} ${count}`,
      chronologicalIndex: index,
      isLatestTurn: index === turns.length - 1,
      turn,
      turnNumber: index < firstGap ? index + 1 : undefined,
    };
  });
  return order === 'newest-first' ? ordered.reverse() : ordered;
}
