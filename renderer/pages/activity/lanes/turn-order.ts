import type { SessionTurn } from '@shared/sessions';

export type TurnOrder = 'newest-first' | 'oldest-first';

export const DEFAULT_TURN_ORDER: TurnOrder = 'newest-first';

/** A turn with its chronological position, regardless of display order. */
export interface OrderedTurn {
  chronologicalIndex: number;
  isLatestTurn: boolean;
  turn: SessionTurn;
  turnNumber: number;
}

export const toggleTurnOrder = (order: TurnOrder): TurnOrder =>
  order === 'newest-first' ? 'oldest-first' : 'newest-first';

export function orderTurns(turns: readonly SessionTurn[], order: TurnOrder): OrderedTurn[] {
  const ordered = turns.map((turn, index) => ({
    chronologicalIndex: index,
    isLatestTurn: index === turns.length - 1,
    turn,
    turnNumber: index + 1,
  }));
  return order === 'newest-first' ? ordered.reverse() : ordered;
}
