/*
 * Sets the contract between the stage and the strategies that fill it. The stage owns the expanded
 * state and passes it down with callbacks, so the rows only render and report clicks. A strategy
 * with renderWorkspace takes over completely: SessionTimeline then calls neither its rows nor its
 * header bar.
 */
import type { TurnOrder } from '@renderer/pages/activity/lanes/turn-order';
import type { ActivityStrategyId } from '@shared/agents/agent-record';
import type { InterfaceLanguage } from '@shared/preferences';
import type { SessionDetail, SessionTurn } from '@shared/sessions';
import type { ReactNode } from 'react';

/** Renders an agent's sessions according to how the product's memory is integrated into that agent. */
export interface ActivityStrategy {
  /**
   * What strategyForDetail compares with the id that it looks for.
   */
  id: ActivityStrategyId;
  badgeLabel: string;
  badgeLabelEn: string;
  laneCenterTitle: string;
  laneCenterTitleEn: string;
  /**
   * The stage uses this title for its label and its dialog as well.
   */
  getLeftHeaderTitle(detail: SessionDetail, language: InterfaceLanguage): string;
  /**
   * The three row methods are required even beside renderWorkspace, where they can simply return
   * null.
   */
  renderSessionStartRow(inputs: SessionStartInputs): ReactNode;
  renderTurnRecallRow(inputs: TurnRecallInputs): ReactNode;
  renderTurnReplyRow(inputs: TurnReplyInputs): ReactNode;
  /** Replaces the whole stage. */
  renderWorkspace?(inputs: WorkspaceInputs): ReactNode;
  /** Rendered above the stage. */
  renderHeaderBar?(inputs: HeaderBarInputs): ReactNode;
}

export interface SessionStartInputs {
  detail: SessionDetail;
  expanded: boolean;
  onToggleExpanded: () => void;
}

export interface TurnRecallInputs {
  detail: SessionDetail;
  turn: SessionTurn;
  /**
   * Begins the keys of this turn's hits, which keeps the same URI in two turns apart.
   */
  turnKey: string;
  isPromptExpanded: boolean;
  isInjectedExpanded: boolean;
  showAllHits: boolean;
  /** "{turnKey}:{uri}" */
  expandedHitKeys: ReadonlySet<string>;
  onTogglePrompt: () => void;
  onToggleInjected: () => void;
  onToggleAllHits: () => void;
  /**
   * Unlike the callbacks above, which are already bound to this turn, this one needs the full key
   * in the format of expandedHitKeys, because a single set covers the hits of all turns.
   */
  onToggleHit: (key: string) => void;
}

export interface TurnReplyInputs {
  detail: SessionDetail;
  turn: SessionTurn;
  turnKey: string;
  /** Missing where it isn't known. */
  turnNumber?: number;
  isLastTurn: boolean;
  isRemoteMachine: boolean;
  language: InterfaceLanguage;
  isReplyExpanded: boolean;
  showAllChanges: boolean;
  /** "{turnKey}:{op}:{uri}" */
  expandedChangeKeys: ReadonlySet<string>;
  onToggleReply: () => void;
  onToggleAllChanges: () => void;
  /**
   * Takes the full key in the format of expandedChangeKeys. The op in it separates two different
   * operations on one URI.
   */
  onToggleChange: (key: string) => void;
}

interface HeaderBarInputs {
  detail: SessionDetail;
  lastChatSessionId: string | null;
  onSelectSession: (sessionId: string) => void;
}

export interface WorkspaceInputs extends HeaderBarInputs {
  language: InterfaceLanguage;
  turnOrder: TurnOrder;
  workspaceLabel: string;
}
