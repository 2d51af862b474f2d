import { Bubble } from '@agent-ui/chat/bubble/bubble';
import { ErrorCard } from '@agent-ui/chat/bubble/error-card';
import { classNames } from '@ui-base/text/class-names';
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { extractErrorIds } from '@workspace-ui/notices/requests/error-ids';
import { memo, useEffect, useState } from 'react';
import type { HalvetBotMessage, HalvetBotPart } from '../model/bot-message';
import type { BotListItem, BotListMessage } from '../model/list-items';
import { messagePlainText } from '../model/message-text';
import { useMessageEnvironment } from '../parts/message-context';
import { MessageParts } from '../parts/message-parts';
import { useBotRenderErrorTexts } from '../texts/render-error-texts';
import { MessageActions } from './message-actions';
import { MessageFooter } from './message-footer';
import { UserMessageGroup } from './user-message-group';

export const BotListRow = memo(function BotListRow({ item }: { item: BotListItem }) {
  const { id, message, showsTime } = item;
  const errorTexts = useBotRenderErrorTexts();
  const isMeasured = useIsMeasured(!message.streaming);
  return (
    <div className={classNames('kx-halvet-bot__row', isMeasured && 'kx-halvet-bot__row--measured')}>
      <ErrorBoundary message={errorTexts.message} resetKeys={[id]}>
        <BotMessageView message={message} showsTime={showsTime} />
      </ErrorBoundary>
    </div>
  );
});

/** Returns true two frames after the row is finished, when the browser knows its height. */
function useIsMeasured(isFinished: boolean): boolean {
  const [isMeasured, setMeasured] = useState(false);
  useEffect(() => {
    if (!isFinished) return;
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => setMeasured(true));
    });
    return () => cancelAnimationFrame(frame);
  }, [isFinished]);
  return isMeasured && isFinished;
}

function BotMessageView({ message, showsTime }: { message: BotListMessage; showsTime: boolean }) {
  if (message.role === 'system') return <SystemNotice message={message} />;
  const footer = !message.streaming && (
    <>
      <MessageState message={message} />
      <MessageFooter message={message} showsTime={showsTime} />
    </>
  );
  return (
    <article
      className={classNames(
        'kx-halvet-bot__message',
        `kx-halvet-bot__message--${message.role}`,
        message.answerSummary && 'kx-halvet-bot__message--answers',
      )}
      aria-busy={message.streaming}
    >
      {message.role === 'user' ? (
        <UserMessageGroup message={message} footer={footer} />
      ) : (
        <>
          <AnswerBody parts={message.parts} streaming={message.streaming} />
          {footer}
        </>
      )}
      <MessageActions actions={message.actions} />
    </article>
  );
}

/** Says that an answer is unfinished, or that a message will be missing when the conversation is opened again. */
function MessageState({ message: { interrupted, unsaved } }: { message: HalvetBotMessage }) {
  const { texts } = useMessageEnvironment();
  if (!interrupted && !unsaved) return null;
  const states = [interrupted && texts.stopped, unsaved && texts.unsaved].filter(Boolean);
  return <div className="kx-halvet-bot__message-state">{states.join(' · ')}</div>;
}

function AnswerBody({ parts, streaming }: { parts: readonly HalvetBotPart[]; streaming?: boolean }) {
  if (streaming && parts.length === 0) return <Bubble variant="text" loading />;
  return <MessageParts parts={parts} streaming={streaming} />;
}

function SystemNotice({ message }: { message: HalvetBotMessage }) {
  const { texts } = useMessageEnvironment();
  const text = messagePlainText(message);
  return (
    <ErrorCard
      className={classNames(
        'kx-halvet-bot__notice',
        message.tone === 'error' && 'kx-halvet-bot__notice--error',
      )}
      content={text}
      requestId={extractErrorIds(message.clientError, text).requestId}
      copyLabel={texts.copy}
    />
  );
}
