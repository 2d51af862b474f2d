import { pickText } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import type { SessionDetail, SessionTurn } from '@shared/sessions';
import { Fragment, type ReactNode } from 'react';
import { formatClockTime } from './clock-time';
import { RenderNearViewport } from './render-near-viewport';
import { type OrderedTurn, orderTurns, type TurnOrder } from './turn-order';

interface TurnListProps {
  detail: SessionDetail;
  turnOrder: TurnOrder;
  language: InterfaceLanguage;
  /** Renders a tag beside the turn's number. */
  tagOf?: (turn: SessionTurn) => ReactNode;
  children: (turn: OrderedTurn) => ReactNode;
}

// Enough turns to fill most screens. On a taller one, more render right afterwards.
const FIRST_SCREEN_TURNS = 4;
/** These stay in the page, so that the browser's search finds them and a selection survives scrolling. */
const KEPT_TURNS = 300;

export function TurnList({ detail, turnOrder, language, tagOf, children }: TurnListProps) {
  const { turns, gaps = [] } = detail;
  const gapBefore = (index: number) =>
    gaps.includes(index) && <TurnGap index={index} turnCount={turns.length} language={language} />;
  const isOldestFirst = turnOrder === 'oldest-first';
  return (
    <>
      {!isOldestFirst && gapBefore(turns.length)}
      {orderTurns(detail, turnOrder).map((ordered, position) => {
        const { key, chronologicalIndex, turn, turnNumber } = ordered;
        const number = turnNumber && pickText(language, `第 ${turnNumber} 轮`, `Turn ${turnNumber}`);
        const time = formatClockTime(turn.startedAt);
        return (
          <Fragment key={key}>
            {isOldestFirst && gapBefore(chronologicalIndex)}
            <RenderNearViewport
              isInitiallyVisible={position < FIRST_SCREEN_TURNS}
              isKept={position < KEPT_TURNS}
            >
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
            {!isOldestFirst && gapBefore(chronologicalIndex)}
          </Fragment>
        );
      })}
      {isOldestFirst && gapBefore(turns.length)}
    </>
  );
}

interface TurnGapProps {
  /** The number of turns before the gap. */
  index: number;
  turnCount: number;
  language: InterfaceLanguage;
}

/** Marks where a part of a long log wasn't read. */
function TurnGap({ index, turnCount, language }: TurnGapProps) {
  const [part, partEn] =
    index === 0 ? ['开头', 'start'] : index < turnCount ? ['中间', 'middle'] : ['末尾', 'end'];
  return (
    <p className="kx-turn-gap">
      {pickText(language, `会话日志很长，${part}部分未显示`, `The ${partEn} of this long log isn't shown`)}
    </p>
  );
}
