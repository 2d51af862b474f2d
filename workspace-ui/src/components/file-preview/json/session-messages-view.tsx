import './session-messages-view.css';
import { formatDateTime } from '@ui-base/text/format-date-time';
import type { SessionMessage } from './session-messages';

const STYLED_ROLES = ['user', 'tool', 'system'];

/** A session's record as a conversation, scrolled to its latest messages. */
export function SessionMessagesView({ messages }: { messages: readonly SessionMessage[] }) {
  return (
    <div ref={scrollToEnd} className="kx-file-preview__session">
      {messages.map(({ id, role, content, createdAt }, index) => (
        <article
          // biome-ignore lint/suspicious/noArrayIndexKey: the ids in a file may repeat
          key={index}
          className={`kx-file-preview__session-message kx-file-preview__session-message--${STYLED_ROLES.includes(role) ? role : 'assistant'}`}
        >
          <span className="kx-file-preview__session-role">{role}</span>
          <div className="kx-file-preview__session-bubble">
            <div className="kx-file-preview__session-content">{content}</div>
            <div className="kx-file-preview__session-meta">
              {createdAt && (
                <time dateTime={createdAt}>{formatDateTime(Date.parse(createdAt)) ?? createdAt}</time>
              )}
              <span>{id}</span>
            </div>
          </div>
        </article>
      ))}
    </div>
  );
}

function scrollToEnd(element: HTMLElement | null): void {
  if (element) element.scrollTop = element.scrollHeight;
}
