import '@renderer/pages/agents/panels/assets/asset-row.css';
import { isSyncedSession } from '@renderer/agent-model/held-assets';
import { TurningRefreshIcon } from '@renderer/components/icons/turning-refresh-icon';
import { countOf } from '@renderer/language/count-of';
import { pickText } from '@renderer/language/pick-text';
import { sessionState } from '@renderer/pages/agents/panels/sync/sync-state';
import { SyncStateWord } from '@renderer/pages/agents/panels/sync/sync-state-word';
import { SyncButton } from '@renderer/pages/agents/sync-button';
import { collapseWhiteSpace } from '@shared/collapse-white-space';
import type { InterfaceLanguage } from '@shared/preferences';
import type { SessionSummary } from '@shared/sessions';
import { Button, Checkbox } from 'antd';
import { memo, type ReactNode } from 'react';
import { isSelectableSession } from './session-list';

export interface SessionActions {
  onTick: (sessionId: string, isTicked: boolean) => void;
  onCommit: (sessionId: string) => void;
  onOpen: (sessionId: string) => void;
}

interface SessionRowProps {
  language: InterfaceLanguage;
  session: SessionSummary;
  updated: string;
  isTicked: boolean;
  isCommitting: boolean;
  isBatchRunning: boolean;
  /** The session's result in the last batch. */
  batchTag: ReactNode;
  actions: SessionActions;
}

export const SessionRow = memo(function SessionRow(props: SessionRowProps) {
  const { language, session, isCommitting, isBatchRunning, actions } = props;
  const { id, projectName, recalledCount } = session;
  const title = collapseWhiteSpace(session.title);
  const isSelectable = isSelectableSession(session);
  const recalled =
    recalledCount > 0 &&
    pickText(
      language,
      ` · 命中 ${recalledCount} 条 Quorindale 记忆`,
      ` · ${countOf(recalledCount, 'memory', 'memories')} recalled`,
    );
  return (
    <li className="kx-asset-row">
      <Checkbox
        aria-label={title}
        checked={isSelectable && props.isTicked}
        disabled={!isSelectable || isBatchRunning}
        onChange={({ target }) => actions.onTick(id, target.checked)}
      />
      <button type="button" className="kx-asset-row__main" onClick={() => actions.onOpen(id)}>
        <span title={title}>{title}</span>
        <small>
          {projectName && `${projectName} · `}
          <time lang="zh-CN">{props.updated}</time>
          {recalled}
        </small>
      </button>
      {props.batchTag}
      <SyncStateWord state={sessionState(session, language)} />
      <div className="kx-session-row__action">
        {isSelectable && !isSyncedSession(session) ? (
          <SyncButton
            size="small"
            icon={<TurningRefreshIcon isTurning={isCommitting} />}
            disabled={isCommitting || isBatchRunning}
            onClick={() => actions.onCommit(id)}
          >
            {pickText(language, '立即同步', 'Sync Now')}
          </SyncButton>
        ) : (
          <Button type="link" size="small" onClick={() => actions.onOpen(id)}>
            {pickText(language, '去动态查看 →', 'Inspect →')}
          </Button>
        )}
      </div>
    </li>
  );
});
