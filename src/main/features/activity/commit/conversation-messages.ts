import type { CommitMessage } from '@main/features/workbench-auth/server-session';
import type { SessionDetail, SessionSummary, SessionTurn } from '@shared/sessions';

const MAX_COMMIT_TURNS = 24;
const MAX_COMMIT_PAYLOAD_CHARS = 80_000;
const MAX_MESSAGE_CHARS = 8000;
/** Below this remaining budget, a truncated text would be useless. */
const MIN_BUDGET_CHARS = 500;

const HEADER = /^\[Quorindale Desktop 会话沉淀\]\n.*\n.*\n.*\n\n/;

/** Returns messages in chronological order. The size budget is spent on the newest turns first. */
export function buildSessionCommitMessages(
  { summary }: Pick<SessionDetail, 'summary'>,
  turns: readonly SessionTurn[],
): CommitMessage[] {
  const header = headerOf(summary);
  let budget = MAX_COMMIT_PAYLOAD_CHARS - header.length;
  const take = (text: string): string => {
    if (budget <= MIN_BUDGET_CHARS) return '';
    const taken = text.slice(0, Math.min(MAX_MESSAGE_CHARS, budget));
    budget -= taken.length;
    return taken;
  };
  const taken: { prompt: string; reply: string }[] = [];
  for (const { userPrompt, assistantReply } of turns.slice(-MAX_COMMIT_TURNS).reverse()) {
    if (budget <= MIN_BUDGET_CHARS) break;
    taken.unshift({ prompt: take(userPrompt), reply: take(assistantReply) });
  }
  const [first] = taken;
  if (first) first.prompt = (header + first.prompt).slice(0, MAX_MESSAGE_CHARS);
  return taken
    .flatMap(({ prompt, reply }): CommitMessage[] => [
      { content: prompt, role: 'user' },
      { content: reply, role: 'assistant' },
    ])
    .filter(({ content }) => content.trim());
}

/**
 * Counts the leading messages that the server session already has. The match is loose: a text may have been
 * sent untruncated, or without the header that its turn has now.
 */
export function countHeldMessages(
  messages: readonly CommitMessage[],
  held: readonly CommitMessage[],
): number {
  let count = 0;
  for (const { role, content } of held) {
    const next = messages[count];
    if (next?.role === role && withoutHeader(content).startsWith(withoutHeader(next.content))) count++;
  }
  return count;
}

function headerOf({ agentId, agentName, cwd, id, projectName }: SessionSummary): string {
  const lines = [
    '[Quorindale Desktop 会话沉淀]',
    `来源 Agent：${agentName}（${agentId}）`,
    `项目：${projectName}${cwd && ` (${cwd})`}`,
    `原始会话：${id}`,
  ];
  return `${lines.join('\n')}\n\n`;
}

function withoutHeader(content: string): string {
  return content.replace(HEADER, '');
}
