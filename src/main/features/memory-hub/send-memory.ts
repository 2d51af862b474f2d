import { deriveMemoryFileSessionId } from '@main/features/activity/ids/server-session-ids';
import {
  commitServerSession,
  createServerSession,
  refusalReason,
  sessionPath,
} from '@main/features/workbench-auth/server-session';
import type { TargetServer } from '@main/features/workbench-auth/target-server';
import type { RemoteMachine } from '@shared/machines';
import type { MemoryFile } from './memory-file';

/** Sends a file as one message in a session of its own, from which the server extracts memories. */
export async function sendMemory(
  server: TargetServer,
  { agentId, filePath }: MemoryFile,
  text: string,
): Promise<{ ok: true; sessionId: string } | { ok: false; message: string }> {
  const ownSessionId = deriveMemoryFileSessionId(agentId, filePath);
  const created = await createServerSession(server, ownSessionId);
  if (!created.ok && !created.alreadyExists) {
    return { ok: false, message: `请先连接有效的 Quorindale 服务后再同步（${created.reason}）` };
  }
  const sessionId = created.ok ? created.sessionId : ownSessionId;
  const written = await server.post(`${sessionPath(sessionId)}/messages`, { content: text, role: 'user' });
  if (!written.ok) return { ok: false, message: `写入记忆内容失败（${refusalReason(written)}）` };
  const committed = await commitServerSession(server, sessionId);
  if (!committed.ok) {
    return { ok: false, message: `触发 Quorindale Commit 失败（${committed.reason}）` };
  }
  return { ok: true, sessionId };
}

export function importText(file: MemoryFile, machine: RemoteMachine | null, content: string): string {
  const { agentName, categoryLabel, project, label, filePath } = file;
  const source = machine ? `远端机器 ${machine.name} 的 ` : '本机 ';
  return [
    `以下是从${source}${agentName}（${categoryLabel}）（${project} / ${label}）导入的长期记忆与规则，请提炼并持久化保存：`,
    `来源文件：${filePath}`,
    '',
    content,
  ].join('\n');
}
