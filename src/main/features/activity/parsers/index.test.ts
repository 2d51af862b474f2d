import { logOf } from '@main/features/activity/testing/logs';
import { expect, test } from 'vitest';
import { sessionParserOf } from '.';

const claude = { type: 'user', message: { content: 'Hi' } };
const pi = { type: 'message', message: { role: 'user', content: 'Hi' } };
const codex = {
  type: 'response_item',
  payload: { type: 'message', role: 'user', content: [{ type: 'input_text', text: 'Hi' }] },
};

test.each([
  ['openclaw', claude, 'OpenClaw', 'claude-project'],
  ['openclaw', pi, 'OpenClaw', 'pi-project'],
  ['openclaw', codex, 'OpenClaw', 'local'],
  ['mosk-cli', codex, 'MoskCode CLI 2.0', 'local'],
  ['workbuddy', { type: 'message', role: 'user', content: 'Hi' }, 'WorkBuddy', 'workbuddy'],
])('a log of %s is shown under its own name', (agentId, record, agentName, projectName) => {
  const detail = sessionParserOf(agentId)(logOf([record]));
  expect(detail?.summary).toMatchObject({ agentId, agentName, projectName });
});

test('OpenCode’s rows come from another machine as one text', () => {
  const parse = sessionParserOf('opencode');
  const rows = {
    session: { id: 'ses_1' },
    messages: [{ id: 'm', data: '{"role":"user"}' }],
    parts: [{ message_id: 'm', data: '{"type":"text","text":"Hi"}' }],
  };
  expect(parse(logOf([rows]))?.summary).toMatchObject({ id: 'ses_1', title: 'Hi' });
  expect(parse(logOf([{ ...rows, isCut: true }]))?.gaps).toEqual([0]);
  expect(parse(logOf([{ messages: [] }]))).toBeNull();
});
