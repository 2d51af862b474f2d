import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { HostSessionControl } from '../../options/chat-options';
import type { ConsoleChat } from '../use-console-chat';

interface SessionSelectionOptions {
  chat: Pick<ConsoleChat, 'sessionId' | 'selectSession'>;
  host: HostSessionControl | undefined;
  enabled: boolean;
  resetInput(): void;
}

/** Keeps the conversation's session and a host's `currentId` in step, in both directions. */
export function useSessionSelection({ chat, host, enabled, resetInput }: SessionSelectionOptions) {
  const { sessionId, selectSession } = chat;
  const hostId = host?.currentId || undefined;
  const [followed, setFollowed] = useState<{ hostId?: string; selectSession: unknown }>({ selectSession });
  const toldId = useRef<string>(undefined);
  // A rebuilt conversation has to follow the host's id again.
  const isFollowed = hostId === (followed.selectSession === selectSession ? followed.hostId : undefined);

  const select = (id?: string) => {
    toldId.current = id;
    resetInput();
    selectSession(id);
  };
  const followHost = useEffectEvent(() => {
    setFollowed({ hostId, selectSession });
    if (hostId !== sessionId) select(hostId);
  });
  const tellHost = useEffectEvent((id: string | undefined) => {
    if (id === toldId.current) return;
    toldId.current = id;
    if (id && id !== hostId) host?.onSelect(id);
  });
  useEffect(() => {
    if (enabled && isFollowed) tellHost(sessionId);
    else if (enabled) followHost();
  }, [enabled, isFollowed, sessionId]);

  return { select, switching: enabled && !isFollowed && hostId !== undefined && hostId !== sessionId };
}
