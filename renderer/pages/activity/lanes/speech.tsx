import './speech.css';
import { AgentAvatar } from '@renderer/components/icons/agent-avatar';
import type { ReactNode } from 'react';

interface SpeechProps {
  mark: ReactNode;
  name: string;
  /** Shown beside the name. */
  note?: ReactNode;
  time: string;
  /** Draws a connector line to the reply below. */
  isAnswered?: boolean;
  isMuted?: boolean;
  children?: ReactNode;
}

/** One message in the dialog lane. */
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

/** A message's footer: its status, with a time or an action at the right end. */
export function SpeechEnd({ children, end }: { children: ReactNode; end: ReactNode }) {
  return (
    <footer className="kx-speech__end">
      <span>{children}</span>
      {end}
    </footer>
  );
}
