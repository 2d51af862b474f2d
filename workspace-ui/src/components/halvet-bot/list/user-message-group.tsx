import { Bubble } from '@agent-ui/chat/bubble/bubble';
import { classNames } from '@ui-base/text/class-names';
import { ResourceLink } from '@workspace-ui/components/resource-link/resource-link';
import { fillPlaceholders } from '@workspace-ui/i18n/translate';
import type { ReactNode } from 'react';
import type { AnswerSummaryEntry, HalvetBotMessage } from '../model/bot-message';
import { shownText } from '../model/message-text';
import { BotPart } from '../parts/bot-part';
import { useMessageEnvironment } from '../parts/message-context';
import { MessageParts } from '../parts/message-parts';
import { ReferenceIcon, ReferencePath } from '../references/reference-label';
import { UserMessageFileList } from './user-message-file-list';

export function UserMessageGroup({ message, footer }: { message: HalvetBotMessage; footer: ReactNode }) {
  const { texts, onOpenUri } = useMessageEnvironment();
  const { references = [], answerSummary } = message;
  const attachments = message.parts.filter((part) => part.type === 'attachment');
  const content = message.parts.filter(({ type }) => type !== 'attachment');
  const hasContent = content.some((part) => part.type !== 'text' || shownText(part));
  if (!hasContent && attachments.length === 0 && references.length === 0) return null;

  return (
    <div
      className={classNames(
        'kx-halvet-bot__user-message-group',
        answerSummary && 'kx-halvet-bot__user-message-group--answers',
      )}
    >
      {references.map((reference) => (
        <div key={reference.uri} className="kx-halvet-bot__user-message-attachments" data-reference-row="">
          <ResourceLink
            className="kx-halvet-bot__reference-tag"
            uri={reference.uri}
            aria-label={fillPlaceholders(texts.openReference, { uri: reference.uri })}
            onOpenUri={onOpenUri}
          >
            <ReferenceIcon reference={reference} />
            <ReferencePath reference={reference} />
          </ResourceLink>
        </div>
      ))}
      {attachments.length > 0 && (
        <UserMessageFileList
          className="kx-halvet-bot__user-message-attachments"
          items={attachments.map((part) => ({ id: part.uri, title: part.name, previewEnabled: false, part }))}
          renderItem={({ part }) => <BotPart part={part} />}
        />
      )}
      {hasContent && (
        <Bubble className="kx-halvet-bot__user-bubble" placement="end" collapsible={false} maxHeight="9999px">
          <div className="kx-halvet-bot__user-message-content">
            {answerSummary ? (
              <AnswerSummary entries={answerSummary} />
            ) : (
              <MessageParts parts={content} isUser />
            )}
          </div>
        </Bubble>
      )}
      {footer}
    </div>
  );
}

function AnswerSummary({ entries }: { entries: readonly AnswerSummaryEntry[] }) {
  return (
    <dl className="kx-halvet-bot__answer-summary">
      {entries.map(({ label, value }) => (
        <div key={`${label}\n${value}`}>
          <dt>{label}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}
