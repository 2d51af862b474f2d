import { pickText } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import type { SessionTurn } from '@shared/sessions';
import type { ReactNode } from 'react';
import { formatClockTime } from './clock-time';
import { NearScreen } from './near-screen';
import { type OrderedTurn, orderTurns, type TurnOrder } from './turn-order';

interface TurnListProps {
  turns: readonly SessionTurn[];
  turnOrder: TurnOrder;
  language: InterfaceLanguage;
  /** Beside the number of the turn. */
  tagOf?: (turn: SessionTurn) => ReactNode;
  children: (turn: OrderedTurn) => ReactNode;
}

// As many as most screens hold. Where there is room for more, they follow at once.
const FIRST_SCREEN_TURNS = 4;

export function TurnList({ turns, turnOrder, language, tagOf, children }: TurnListProps) {
  return orderTurns(turns, turnOrder).map((ordered, position) => {
    const { turn, turnNumber } = ordered;
    const number = pickText(language, `第 ${turnNumber} 轮`, `Turn ${turnNumber}`);
    const time = formatClockTime(turn.startedAt);
    return (
      <NearScreen key={turnNumber} drawnAtOnce={position < FIRST_SCREEN_TURNS}>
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
      </NearScreen>
    );
  });
}
