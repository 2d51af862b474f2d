/*
 * Lays out the session controls of the header: the current id, the host's further actions, the
 * history and the button for a new session. The texts are resolved once here and handed down,
 * while the locale reaches the children through the provider. Selecting or creating a session
 * passes through a local wrapper that reports an event and then calls the host.
 */
import '../halvet-bot.css';
import './sessions.css';
import { Button } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { LocaleProvider } from '@ui-base/language/locale-context';
import { useEmitEvent } from '@workspace-ui/analytics/analytics-context';
import { UiIcon } from '@workspace-ui/icons/ui-icon';
import type { ReactNode } from 'react';
import type { HalvetBotProps } from '../halvet-bot-props';
import { useBotTexts } from '../texts/halvet-bot-texts';
import { ManagedSessionHistory } from './managed-session-history';
import { SessionMeta } from './session-meta';

interface SessionActionsHeaderProps
  extends Pick<HalvetBotProps, 'sessions' | 'labels' | 'locale' | 'onOpenUri' | 'onCopy'> {
  /** Further actions, shown before the history button. */
  extra?: ReactNode;
}

export function SessionActionsHeader({
  sessions,
  extra,
  labels,
  locale,
  onOpenUri,
  onCopy,
}: SessionActionsHeaderProps) {
  const texts = useBotTexts(labels);
  const emit = useEmitEvent();
  // Handed to the history as `onSelect`, so a choice in the list is counted before the host
  // switches sessions.
  const select = (id: string) => {
    emit('halvet_bot_session_select');
    sessions?.onSelect(id);
  };
  const create = () => {
    emit('halvet_bot_session_create_click');
    sessions?.onNew();
  };
  // Without `sessions` just `extra` is left. The id and its actions also need a `currentId`, so a
  // session that has none yet shows the history and new-session buttons alone.
  return (
    <LocaleProvider locale={locale}>
      <div className="kx-halvet-bot__session-actions">
        {sessions?.currentId && (
          <SessionMeta
            id={sessions.currentId}
            uri={sessions.currentUri}
            texts={texts}
            onCopy={onCopy}
            onOpenUri={onOpenUri}
          />
        )}
        {extra}
        {sessions && (
          <>
            <ManagedSessionHistory sessions={sessions} texts={texts} onCopy={onCopy} onSelect={select} />
            <Tooltip content={texts.newSession}>
              <Button
                size="small"
                variant="text"
                className="kx-halvet-bot__icon-button kx-halvet-bot__header-action"
                aria-label={texts.newSession}
                onClick={create}
              >
                <UiIcon name="newSession" />
              </Button>
            </Tooltip>
          </>
        )}
      </div>
    </LocaleProvider>
  );
}
