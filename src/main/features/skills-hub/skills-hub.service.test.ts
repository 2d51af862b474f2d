import { mkdir, mkdtemp, rm, symlink } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { SystemNotificationService } from '@desktop-kit/services/notification';
import type { LocalSkillItem } from '@shared/local-assets';
import { fake } from '@testing/fake';
import { writeWithFolders } from '@testing/write-with-folders';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { TestConnection } from '../activity/testing/connection';
import type { WorkbenchAuthService } from '../workbench-auth/workbench-auth.service';
import { SkillsHubController } from './skills-hub.controller';
import { SkillsHubService } from './skills-hub.service';

let home: string;
let connection: TestConnection;
let notices: string[];
beforeEach(async () => {
  home = await mkdtemp(join(tmpdir(), 'skills-hub-'));
  vi.stubEnv('HOME', home);
  connection = await TestConnection.open();
  notices = [];
});
afterEach(async () => {
  vi.unstubAllEnvs();
  await connection.server.close();
  await rm(home, { recursive: true });
});

/** Creates the service as after an application start. */
const open = () => {
  const notifications = fake<SystemNotificationService>({ show: ({ body }) => notices.push(body) });
  return new SkillsHubController(new SkillsHubService(fake<WorkbenchAuthService>(connection), notifications));
};

const write = (path: string, text: string) => writeWithFolders(join(home, path), text);
const skill = (name: string, text = 'Text') =>
  `---\nname: ${name}\ndescription: About ${name}\n---\n\n${text}`;
const idsOf = (skills: LocalSkillItem[]) => skills.map(({ id }) => id);

test('a skill linked into the folders of three agents is one skill, and published stays published', async () => {
  await write('skills/tables/SKILL.md', skill('Tables'));
  for (const agent of ['.claude', '.codex', '.config/opencode']) {
    await mkdir(join(home, agent, 'skills'), { recursive: true });
    await symlink(join(home, 'skills/tables'), join(home, agent, 'skills/tables'));
  }
  const hub = open();
  const listed = (await hub.list()).items;
  expect(listed).toMatchObject([
    {
      name: 'Tables',
      description: 'About Tables',
      agentIds: ['claude-code', 'codex', 'opencode'],
      agentName: 'Claude Code · Codex +1',
      dirPath: join(home, '.claude/skills/tables'),
      remoteSynced: false,
    },
  ]);
  const published = await hub.sync({ skillId: listed[0]!.id });
  expect(published).toMatchObject({ ok: true, message: '技能「Tables」已成功同步到 Quorindale' });
  expect(notices).toEqual([published.message]);
  expect((await open().list()).items).toMatchObject([{ remoteSynced: true, remoteUri: published.remoteUri }]);
});

test('a batch leaves alone what the server has, also when it has just got it', async () => {
  await write('.claude/skills/known/SKILL.md', skill('known'));
  await write('.claude/skills/twice/SKILL.md', skill('twice', 'one'));
  await write('.codex/skills/twice/SKILL.md', skill('Twice', 'two'));
  await write('.codex/skills/unnamed/SKILL.md', 'The server wants a description.');
  const hub = open();
  const skillIds = idsOf((await hub.list()).items);
  await hub.sync({ skillId: skillIds[0]! });
  expect((await hub.batchSync({ skillIds })).items).toMatchObject([
    { label: 'known', status: 'skipped', message: '云端已有，已自动跳过', skippedReason: '云端已有' },
    { label: 'twice', status: 'succeeded' },
    { label: 'Twice', status: 'skipped' },
    { label: 'unnamed', status: 'failed', message: expect.stringContaining('HTTP 400') },
  ]);
  expect(notices[1]).toBe('批量发布技能完成：成功 1 个，跳过 2 个，失败 1 个');
  expect(await hub.batchSync({ skillIds: ['gone'] })).toMatchObject({ status: 'completed', total: 0 });
});

test('a list does without a silent server, but a batch waits for it', async () => {
  await write('.claude/skills/a/SKILL.md', skill('a'));
  const [{ id }] = (await open().list()).items as [LocalSkillItem];
  await open().sync({ skillId: id });

  const hub = open();
  await connection.fail({ path: '/fs/ls', delayMs: 3000, times: 4 });
  expect((await hub.list()).items).toMatchObject([{ remoteSynced: false }]);
  expect(await hub.batchSync({ skillIds: [id] })).toMatchObject({ skipped: 1 });
  expect((await hub.list()).items).toMatchObject([{ remoteSynced: true }]);
}, 15_000);

test('a failed look-up in one batch is retried by the next', async () => {
  await write('.claude/skills/known/SKILL.md', skill('known'));
  await write('.claude/skills/new/SKILL.md', skill('new'));
  const [known, fresh] = idsOf((await open().list()).items) as [string, string];
  await open().sync({ skillId: known });

  const hub = open();
  await connection.fail({ path: '/fs/ls', cutAfter: 0, times: 2 });
  expect(await hub.batchSync({ skillIds: [fresh] })).toMatchObject({ succeeded: 1 });
  expect(await hub.batchSync({ skillIds: [known, fresh] })).toMatchObject({ skipped: 2 });
});

test('a skill that was not published is not shown as published', async () => {
  await write('.claude/skills/a/SKILL.md', skill('a'));
  const hub = open();
  const [{ id: skillId }] = (await hub.list()).items as [LocalSkillItem];
  const isPublished = async () => (await hub.list()).items[0]?.remoteSynced;

  await connection.fail({ method: 'POST', refuse: { status: 200, code: 'FULL', message: '空间已满' } });
  expect(await hub.sync({ skillId })).toMatchObject({
    ok: false,
    message: '同步技能失败（空间已满），请确认已连接支持技能接口的 Quorindale 服务',
  });
  expect(await isPublished()).toBe(false);

  // Switch the connection between reading the target and sending the request.
  const { target } = connection;
  connection.getActiveSyncTarget = async () => target;
  connection.target = { ...target, targetKey: 'ben' };
  expect(await hub.batchSync({ skillIds: [skillId] })).toMatchObject({ failed: 1 });
  connection.target = target;
  expect([await isPublished(), notices]).toEqual([false, []]);
});
