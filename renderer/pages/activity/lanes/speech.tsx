import './speech.css';
import { AgentAvatar } from '@renderer/components/icons/agent-avatar';
import type { ReactNode } from 'react';

interface SpeechProps {
  mark: ReactNode;
  name: string;
  /** Beside the name. */
  note?: ReactNode;
  time: string;
  /** A thread leads on to the answer below. */
  isAnswered?: boolean;
  isMuted?: boolean;
  children?: ReactNode;
}

/** What one side said, in the dialog lane. */
export function Speech({ mark, name, note, time, isAnswered, isMuted, children }: SpeechProps) {
  return (
    <div className="kx-speech" data-answered={isAnswered || undefined} data-muted={isMuted || undefined}>
      <span className="kx-speech__mark">{mark}</span>
      <header>
        <span>
          <b>{name}</b>
          {note}
        </span>
        <time>{time}</time>
      </header>
      {children}
    </div>
  );
}

export const UserMark = () => <i className="kx-speech__dot" />;

export const AgentMark = ({ agentId, agentName }: { agentId: string; agentName: string }) => (
  <AgentAvatar agentId={agentId} name={agentName} size={18} showTooltip={false} />
);

/** How it went on from there; at the right end a time or an action. */
export function SpeechEnd({ children, end }: { children: ReactNode; end: ReactNode }) {
  return (
    <footer className="kx-speech__end">
      <span>{children}</span>
      {end}
    </footer>
  );
}
