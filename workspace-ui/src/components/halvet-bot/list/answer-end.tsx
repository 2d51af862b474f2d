import '@ui-base/theme/visually-hidden.css';
import { useState } from 'react';
import { useMessageEnvironment } from '../parts/message-context';

/** Announces to screen readers that an answer has ended, since the list is silent while one grows. */
export function AnswerEnd({ isStreaming }: { isStreaming: boolean }) {
  const { texts } = useMessageEnvironment();
  const [before, setBefore] = useState({ isStreaming, hasEnded: false });
  if (before.isStreaming !== isStreaming) setBefore({ isStreaming, hasEnded: !isStreaming });
  return (
    <p className="kx-visually-hidden" role="status">
      {before.hasEnded && texts.answerEnded}
    </p>
  );
}
