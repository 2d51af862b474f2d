import './session-messages-view.css';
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
              {createdAt && <time dateTime={createdAt}>{formatSessionTime(createdAt)}</time>}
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

/** Local time as "2025-03-07 09:05". A text that is no date stays as it is. */
function formatSessionTime(text: string): string {
  const date = new Date(text);
  if (Number.isNaN(date.getTime())) return text;
  const [month, day, hour, minute] = [
    date.getMonth() + 1,
    date.getDate(),
    date.getHours(),
    date.getMinutes(),
  ].map((part) => String(part).padStart(2, '0'));
  return `${date.getFullYear()}-${month}-${day} ${hour}:${minute}`;
}
