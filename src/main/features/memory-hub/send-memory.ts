import { deriveMemoryFileSessionId } from '@main/features/activity/ids/server-session-ids';
import { readHeldMessages } from '@main/features/activity/server/held-messages';
import {
  type CommitResponseMeta,
  commitServerSession,
  createServerSession,
  findServerSession,
  RefusedReadError,
  refusalReason,
  sessionPath,
} from '@main/features/workbench-auth/server-session';
import type { TargetServer } from '@main/features/workbench-auth/target-server';
import type { RemoteMachine } from '@shared/machines';
import type { MemoryFile } from './memory-file';

/** A file's text as the server stores it, below a heading that says where it comes from. */
export interface MemoryMessage {
  /** Names the machine: files with the same path on two machines share a session. */
  source: string;
  text: string;
}

interface SendOptions {
  /** Sends the text even if the server has it. */
  force: boolean;
  /** Sends again a text whose extraction the user has cancelled. */
  losesCancelled: boolean;
}

type SendResult =
  | ({ ok: true; sessionId: string; isUnchanged?: boolean } & Pick<
      CommitResponseMeta,
      'archiveUri' | 'taskId'
    >)
  | { ok: false; message: string };

/**
 * Sends a file as one message in a session of its own, from which the server extracts memories. Sends nothing if
 * the newest message from this machine has the same text.
 */
export async function sendMemory(
  server: TargetServer,
  { agentId, filePath }: MemoryFile,
  message: MemoryMessage,
  options: SendOptions,
): Promise<SendResult> {
  const ownSessionId = deriveMemoryFileSessionId(agentId, filePath);
  let known: KnownMessage;
  try {
    known = await findMessage(server, ownSessionId, message, options);
  } catch (error) {
    if (!(error instanceof RefusedReadError)) throw error;
    return { ok: false, message: notConnected(error.message) };
  }
  const { isArchived, isWaiting, archiveUri } = known;
  if (isArchived && !options.force)
    return { ok: true, sessionId: ownSessionId, archiveUri, isUnchanged: true };

  const created = await createServerSession(server, ownSessionId);
  if (!created.ok && !created.alreadyExists) return { ok: false, message: notConnected(created.reason) };
  const sessionId = created.ok ? created.sessionId : ownSessionId;
  if (!isWaiting) {
    const body = { content: message.text, role: 'user' };
    const written = await server.post(`${sessionPath(sessionId)}/messages`, body);
    if (!written.ok) return { ok: false, message: `写入记忆内容失败（${refusalReason(written)}）` };
  }
  const committed = await commitServerSession(server, sessionId);
  if (!committed.ok) {
    return { ok: false, message: `触发 Quorindale Commit 失败（${committed.reason}）` };
  }
  return { ok: true, sessionId, archiveUri: committed.meta.archiveUri, taskId: committed.meta.taskId };
}

export function notConnected(reason: string): string {
  return `请先连接有效的 Quorindale 服务后再同步（${reason}）`;
}

export function memoryMessageOf(
  file: MemoryFile,
  machine: RemoteMachine | null,
  content: string,
): MemoryMessage {
  const { agentName, categoryLabel, project, label, filePath } = file;
  const source = `以下是从${machine ? `远端机器 ${machine.name} 的 ` : '本机 '}${agentName}`;
  const text = [
    `${source}（${categoryLabel}）（${project} / ${label}）导入的长期记忆与规则，请提炼并持久化保存：`,
    `来源文件：${filePath}`,
    '',
    content,
  ].join('\n');
  return { source, text };
}

interface KnownMessage {
  /** The server has this text, and memories were or will be extracted from it. */
  isArchived: boolean;
  /** The server has this text, but no commit yet. */
  isWaiting: boolean;
  archiveUri?: string;
}

async function findMessage(
  server: TargetServer,
  sessionId: string,
  { source, text }: MemoryMessage,
  { losesCancelled }: SendOptions,
): Promise<KnownMessage> {
  const session = await findServerSession(server, sessionId);
  if (!session) return { isArchived: false, isWaiting: false };
  const isOfFile = ({ content }: { content: string }) => content.startsWith(source);
  const { messages, waitingCount, archiveUri } = await readHeldMessages(server, sessionId, session, {
    isEnough: (archived) => archived.some(isOfFile),
    losesCancelled,
  });
  const newest = messages.findLastIndex(isOfFile);
  const isSame = messages[newest]?.content === text;
  const isWaiting = isSame && newest >= messages.length - waitingCount;
  return { isArchived: isSame && !isWaiting, isWaiting, archiveUri };
}
