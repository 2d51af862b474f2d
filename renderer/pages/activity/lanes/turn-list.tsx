import { pickText } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import type { SessionTurn } from '@shared/sessions';
import type { ReactNode } from 'react';
import { formatClockTime } from './clock-time';
import { RenderNearViewport } from './render-near-viewport';
import { type OrderedTurn, orderTurns, type TurnOrder } from './turn-order';

interface TurnListProps {
  turns: readonly SessionTurn[];
  turnOrder: TurnOrder;
  language: InterfaceLanguage;
  /** Renders a tag beside the turn's number. */
  tagOf?: (turn: SessionTurn) => ReactNode;
  children: (turn: OrderedTurn) => ReactNode;
}

// Enough turns to fill most screens. On a taller one, more render right afterwards.
const FIRST_SCREEN_TURNS = 4;

export function TurnList({ turns, turnOrder, language, tagOf, children }: TurnListProps) {
  return orderTurns(turns, turnOrder).map((ordered, position) => {
    const { turn, turnNumber } = ordered;
    const number = pickText(language, `第 ${turnNumber} 轮`, `Turn ${turnNumber}`);
    const time = formatClockTime(turn.startedAt);
    return (
      <RenderNearViewport key={turnNumber} isInitiallyVisible={position < FIRST_SCREEN_TURNS}>
        {() => (
          <article className="kx-turn">
            {turns.length > 1 && (
              <h3 className="kx-turn__divider">
                <span>{[number, time].filter(Boolean).join(' · ')}</span>
                {tagOf?.(turn)}
              </h3>
            )}
            {children(ordered)}
          </article>
        )}
      </RenderNearViewport>
    );
  });
}
