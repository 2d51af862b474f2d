import { TestConnection } from '@main/features/activity/testing/connection';
import { TargetServer } from '@main/features/workbench-auth/target-server';
import type { RemoteMachine } from '@shared/machines';
import { fake } from '@testing/fake';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { MemoryFile } from './memory-file';
import { memoryMessageOf, sendMemory } from './send-memory';

let connection: TestConnection;
beforeEach(async () => {
  connection = await TestConnection.open();
});
afterEach(() => connection.server.close());

const file = fake<MemoryFile>({
  agentId: 'codex',
  agentName: 'Codex',
  categoryLabel: '全局指令',
  project: 'Codex',
  label: 'AGENTS.md',
  filePath: '/home/ada/.codex/AGENTS.md',
});
const pier = fake<RemoteMachine>({ name: 'Pier' });

async function send(machine: RemoteMachine | null, text: string, force = false): Promise<string> {
  const server = new TargetServer(connection, 'ada');
  const message = memoryMessageOf(file, machine, text);
  const result = await sendMemory(server, file, message, { force, losesCancelled: true });
  if (!result.ok) return result.message;
  return result.isUnchanged ? 'unchanged' : 'sent';
}

test('of the files with one path on two machines, each is compared with its own newest text', async () => {
  expect(await send(null, 'Be brief')).toBe('sent');
  expect(await send(pier, 'Be kind')).toBe('sent');
  expect(await send(null, 'Be brief')).toBe('unchanged');
  expect(await send(pier, 'Be kind')).toBe('unchanged');
  expect(await send(pier, 'Be brief')).toBe('sent');
  expect(await send(pier, 'Be kind')).toBe('sent');
  expect(await send(pier, 'Be kind', true)).toBe('sent');
});

test('a text whose commit was refused is committed without being sent again', async () => {
  await connection.fail({ method: 'POST', path: '/commit', refuse: { status: 500, code: 'INTERNAL' } });
  expect(await send(null, 'Be brief')).toContain('HTTP 500');
  expect(await send(null, 'Be brief')).toBe('sent');
  const posts = await connection.control('GET', '/requests?method=POST&path=/messages');
  expect(posts).toHaveLength(1);
});

test.each(['/api/v1/sessions/import', '/api/v1/fs/ls', '/api/v1/content/read'])(
  'while the server refuses %s, nothing is sent',
  async (path) => {
    await send(null, 'Be brief');
    await connection.control('DELETE', '/requests');
    await connection.fail({ method: 'GET', path, refuse: { status: 500, code: 'INTERNAL' } });
    expect(await send(null, 'Be kind')).toBe('请先连接有效的 Quorindale 服务后再同步（HTTP 500）');
    expect(await connection.control('GET', '/requests?method=POST')).toEqual([]);
  },
);
