/*
 * Replays a session as the sequence of requests a model would have received, and writes one JSON
 * line per request. A single `messages` list starts with the system prompt and grows turn by turn.
 * Each turn adds two records, one that asks for tools and one that gives the reply, and each
 * record holds the list as it stood at that point. The order of pushes and calls therefore decides
 * what the log contains.
 */
import { type AgentTraces, integration, program } from '../agent-traces';
import { jsonLines } from '../home-file';
import { hookState } from '../hook-state';
import { recallBlock, sessionStartBlock } from '../injected-context';

/** Logs every call of the model with all messages so far, not the conversation. */
export const zcode: AgentTraces = {
  id: 'zcode',
  log(session, { profile }) {
    const { id: sessionId, cwd, turns, startedAt, endedAt } = session;
    const messages: object[] = [
      {
        role: 'system',
        content: `You write code.\n\n# Environment\n- Primary working directory: ${cwd}\n- Platform: linux`,
      },
    ];
    // Copies `messages` when called, so later pushes don't change records already built. Without
    // the copy, every record would show the final list.
    const call = (
      startedAt: Date,
      completedAt: Date,
      turnId: string,
      response: object,
      querySource = 'main_turn',
    ) => ({
      type: 'model_io',
      querySource,
      turnId,
      sessionId,
      startedAt: startedAt.toISOString(),
      completedAt: completedAt.toISOString(),
      request: { messages: [...messages] },
      response,
    });
    // With no recalled memories, the first turn's requests hold 3 and then 5 messages, and the
    // second turn's hold 7 and then 9.
    const records = turns.flatMap(({ prompt, reply, asked, answered, recalled, tools }, index) => {
      const turnId = `turn-${index + 1}`;
      // The startup block goes in once, before the first prompt; later requests still carry it
      // because the list is never cleared.
      if (index === 0) messages.push({ role: 'user', content: sessionStartBlock(profile) });
      if (recalled.length > 0) messages.push({ role: 'user', content: recallBlock(recalled) });
      messages.push({ role: 'user', content: [{ type: 'text', text: prompt }] });
      const toolCalls = tools.map(({ does, what }, place) => ({
        id: `call_${index}_${place}`,
        name: does,
        input: what,
      }));
      const first = call(asked, asked, turnId, { text: '', toolCalls });
      messages.push(
        { role: 'assistant', content: '', toolCalls },
        { role: 'tool', content: tools[0]?.output ?? '' },
      );
      const second = call(asked, answered, turnId, { text: reply, toolCalls: [] });
      messages.push({ role: 'assistant', content: reply });
      return [first, second];
    });
    const title = call(startedAt, startedAt, 'title', { text: '回调接口限流' }, 'session_title');
    return {
      path: `.zcode/cli/rollout/model-io-${sessionId}.jsonl`,
      content: jsonLines([title, ...records]),
      changedAt: endedAt,
    };
  },
  files: ({ sessions }) => [
    ...sessions.flatMap((session) => hookState(session)),
    program('zcode'),
    integration('zcode'),
    { path: '.zcode/cli/AGENTS.md', content: '# 规则\n\n新增的指标都要有告警阈值。\n' },
  ],
};
