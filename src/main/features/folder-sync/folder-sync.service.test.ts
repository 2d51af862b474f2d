import { chmod, mkdir, mkdtemp, rename, rm, symlink, truncate } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import type { SystemNotificationService } from '@desktop-kit/services/notification';
import type { DesktopRuntimeEnvironment } from '@desktop-kit/services/runtime-environment';
import { fake } from '@testing/fake';
import { writeWithFolders } from '@testing/write-with-folders';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { RemoteMachineService } from '../remote-machine/remote-machine.service';
import { missingSshd, startTestSshd } from '../remote-machine/testing/sshd';
import type { WorkbenchAuthService } from '../workbench-auth/workbench-auth.service';
import { FolderSyncController } from './folder-sync.controller';
import { FolderSyncService } from './folder-sync.service';
import { serverWith } from './testing/stored-files';

/** The fake server's files: text by URI. */
type ServerFiles = Map<string, string>;

let root: string;
let target: { connected: boolean; mode: 'api-key'; targetKey: string };
let server: ServerFiles;
let beforeUpload: (name: string) => unknown;
const services: FolderSyncService[] = [];

beforeEach(async () => {
  root = await mkdtemp(join(tmpdir(), 'folder-sync-'));
  target = { connected: true, mode: 'api-key', targetKey: 'ours' };
  server = new Map();
  beforeUpload = () => {};
});
afterEach(async () => {
  vi.useRealTimers();
  for (const service of services.splice(0)) {
    await service.onApplicationShutdown();
    // A run that is ending still writes its rule.
    await expect.poll(async () => JSON.stringify(await service.getState())).not.toContain('syncing');
  }
  await rm(root, { recursive: true, force: true });
});

const write = (path: string, text: string) => writeWithFolders(join(root, path), text);

function start(remote?: RemoteMachineService) {
  const uploads = new Map<string, string>();
  const workbench = fake<WorkbenchAuthService>({
    getActiveSyncTarget: async () => target,
    ...serverWith(server),
    async uploadTempFile(file) {
      await beforeUpload(file.name);
      uploads.set(file.name, await text(file.stream()));
      return { ok: true, tempFileId: file.name };
    },
    async addResource({ parent, tempFileId }) {
      server.set(`${parent}${tempFileId}`, uploads.get(tempFileId!)!);
      return { ok: true, status: 'completed' };
    },
  });
  const notices: string[] = [];
  const service = new FolderSyncService(
    workbench,
    fake<SystemNotificationService>({ show: ({ body }) => notices.push(body) }),
    undefined,
    undefined,
    fake<DesktopRuntimeEnvironment>({ userDataPath: join(root, 'data') }),
    remote,
  );
  services.push(service);
  return { service, notices, controller: new FolderSyncController(service) };
}

test('a folder is uploaded, watched, and known again after a restart', async () => {
  await write('.x/build/w/deep/a.md', 'one');
  await write('.x/build/w/node_modules/x.js', 'no');
  await write('.x/build/w/empty', '');
  await write('.x/build/w/huge', '');
  await truncate(join(root, '.x/build/w/huge'), 21 * 1024 * 1024);
  const { service, notices } = start();
  await service.onApplicationBootstrap();
  const { rule } = await service.addRule({
    localPath: ` ${join(root, '.x/build/w')} `,
    targetUri: 'halvet://resources/n',
  });
  expect(rule).toMatchObject({
    status: 'watching',
    folderName: 'w',
    machineName: '本机',
    syncedFilesCount: 0,
  });
  await vi.waitFor(() => expect(notices).toHaveLength(1));
  expect([...server]).toEqual([['halvet://resources/n/deep/a.md', 'one']]);
  expect(notices[0]).toBe('目录「w」已自动同步 1 个变更文件至 halvet://resources/n/');

  await write('.x/build/w/deep/a.md', 'two');
  await vi.waitFor(() => expect(server.get('halvet://resources/n/deep/a.md')).toBe('two'), 10_000);
  await vi.waitFor(async () => expect((await service.getState()).rules[0]?.status).toBe('watching'));

  const restarted = start().service;
  const run = await restarted.syncRuleNow(rule!.id);
  expect(run).toMatchObject({ ok: true, uploadedCount: 0, state: { activeCount: 1 } });
  const leftOut = {
    name: { count: 1, names: ['node_modules'] },
    empty: { count: 1, names: ['empty'] },
    size: { count: 1, names: ['huge'] },
  };
  expect(run.state.rules).toMatchObject([{ status: 'watching', syncedFilesCount: 1, leftOut }]);
});

test('an application that ends in the middle of a sync still knows what it has sent', async () => {
  for (const name of ['a.md', 'b.md', 'c.md']) await write(`w/${name}`, 'one');
  const { service } = start();
  const { rule } = await service.addRule({ localPath: join(root, 'w'), syncImmediately: false });
  let goOn = () => {};
  beforeUpload = (name) => (name === 'c.md' ? new Promise<void>((done) => (goOn = done)) : undefined);
  const run = service.syncRuleNow(rule!.id);
  await vi.waitFor(() => expect(server.size).toBe(2), 5000);
  await service.onApplicationShutdown();
  beforeUpload = () => {};

  await write('w/a.md', 'two');
  const restarted = start().service;
  const { state } = await restarted.syncRuleNow(rule!.id);
  expect(state.rules).toMatchObject([{ conflicts: { count: 0 }, syncedFilesCount: 3 }]);
  expect(server.get('halvet://resources/a.md')).toBe('two');
  goOn();
  await run;
});

test('a watched folder that was deleted and came back is watched again', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  await write('w/a.md', 'one');
  const { service } = start();
  await service.onApplicationBootstrap();
  const localPath = join(root, 'w');
  const { rule } = await service.addRule({ localPath, syncImmediately: false });
  const status = async () => (await service.getState()).rules[0]?.status;
  await rm(localPath, { recursive: true });
  expect(await service.syncRuleNow(rule!.id)).toMatchObject({
    ok: false,
    error: '本机目录不存在或已移动',
  });
  expect(await status()).toBe('error');

  await write('w/b.md', 'back');
  vi.advanceTimersByTime(25_000);
  await vi.waitFor(() => expect(server.get('halvet://resources/b.md')).toBe('back'), 10_000);
  await vi.waitFor(async () => expect(await status()).toBe('watching'), 10_000);
  await write('w/c.md', 'new');
  await vi.waitFor(() => expect(server.get('halvet://resources/c.md')).toBe('new'), 10_000);
});

test('a rule belongs to the connection under which it was made', async () => {
  await write('w/a.md', 'one');
  const { service, controller } = start();
  const localPath = join(root, 'w');
  const { rule } = await controller.addRule({ localPath, syncImmediately: false });
  const again = await controller.addRule({
    localPath,
    targetUri: 'halvet://resources',
    syncImmediately: false,
  });
  expect([again.rule?.id, again.state.rules.length]).toEqual([rule?.id, 1]);

  target = { ...target, targetKey: 'theirs' };
  expect(await controller.getState()).toMatchObject({ rules: [], activeCount: 0, otherRules: [rule] });
  expect(await controller.syncNow(rule)).toMatchObject({
    ok: false,
    error: '该同步规则绑定于其他连接或数据空间，已跳过同步以防串号上传',
  });
  expect(await service.syncRuleNow(rule!.id, { isSilent: true })).toMatchObject({
    ok: true,
    uploadedCount: 0,
  });

  target = { ...target, connected: false };
  expect(await controller.syncNow(rule)).toMatchObject({ error: '请先连接 Quorindale 服务后再同步' });
  expect(await controller.addRule({ localPath })).toMatchObject({
    error: '请先连接 Quorindale 服务后再添加目录同步规则',
    state: { rules: [] },
  });
  expect(server.size).toBe(0);

  target = { ...target, targetKey: 'theirs', connected: true };
  expect(await controller.takeOverRule(rule)).toMatchObject({ ok: true, state: { activeCount: 1 } });
  await vi.waitFor(() => expect(server.get('halvet://resources/a.md')).toBe('one'));
});

test('nothing is sent after the file that was under way when its folder was removed', async () => {
  for (const name of ['a', 'b', 'c']) await write(`w/${name}.md`, name);
  const { service } = start();
  const { rule } = await service.addRule({ localPath: join(root, 'w'), syncImmediately: false });
  const sending = vi.spyOn(server, 'set').mockImplementationOnce((uri, text) => {
    service.removeRule(rule!.id);
    return Map.prototype.set.call(server, uri, text) as ServerFiles;
  });
  await service.syncRuleNow(rule!.id);
  expect(sending).toHaveBeenCalledTimes(1);
});

test('a paused folder that the user syncs is sent whole, and its end is told once', async () => {
  for (let index = 0; index < 60; index++) await write(`w/${index}.md`, 'text');
  const { service, notices } = start();
  const { rule } = await service.addRule({ localPath: join(root, 'w'), syncImmediately: false });
  await service.toggleRule(rule!.id, false);
  await service.syncRuleNow(rule!.id);
  await vi.waitFor(() => expect(notices).toHaveLength(1), 10_000);
  expect([server.size, notices[0]]).toEqual([60, expect.stringContaining('60 个变更文件')]);
});

test('only folders are watched', async () => {
  await write('file', 'x');
  const { controller } = start();
  for (const localPath of [5, '', join(root, 'none'), join(root, 'file')]) {
    expect(await controller.addRule({ localPath })).toMatchObject({
      ok: false,
      error: '请选择有效的本机目录',
    });
  }
});

test('stored rules get defaults, and those without a folder are dropped', async () => {
  const event = { relativePath: 'a', status: 'synced', targetUri: '', timestamp: '' };
  const damaged = { targetUri: 7, removedFiles: { names: 7 } };
  const stored = { id: 'r', enabled: false, localPath: '/none/w', targetKey: 'ours', ...damaged };
  const rules = [null, { id: 'x' }, { ...stored, recentEvents: [null, ...Array(30).fill(event)] }];
  await write('data/kx-desktop-folder-sync.json', JSON.stringify({ rules }));
  const [rule, ...others] = (await start().service.getState()).rules;
  expect(others).toEqual([]);
  expect(rule).toMatchObject({ folderName: 'w', targetUri: 'halvet://resources/', status: 'error' });
  expect(rule?.removedFiles).toEqual({ count: 0, names: [] });
  expect(rule?.recentEvents).toEqual(Array(16).fill(event));
});

describe.skipIf(missingSshd)('a folder of another machine', () => {
  test('is found, scanned and read there', async () => {
    const sshd = await startTestSshd({ home: root });
    for (const [name, value] of Object.entries(sshd.env)) vi.stubEnv(name, value);
    const remote = new RemoteMachineService();
    vi.spyOn(remote, 'getMachineById').mockResolvedValue(sshd.machine);
    const active = vi.spyOn(remote, 'getActiveMachine').mockResolvedValue(sshd.machine);
    try {
      const large = '记'.repeat(4_000_000);
      await write('笔记/large.txt', large);
      await write('笔记/.github/ci.yml', 'ci');
      await write('笔记/thumbs.db', 'no');
      await symlink('/etc/hostname', join(root, '笔记/link'));
      const { service } = start(remote);
      expect(await service.addRule({ localPath: '~/none' })).toMatchObject({
        error: '远端目录不存在或不可访问',
      });

      const { rule } = await service.addRule({ localPath: '~/笔记/', syncImmediately: false });
      expect(rule).toMatchObject({
        localPath: join(root, '笔记'),
        folderName: '笔记',
        machineName: 'Test machine',
      });
      expect(await service.syncRuleNow(rule!.id)).toMatchObject({ ok: true, uploadedCount: 2 });
      expect([...server.keys()].sort()).toEqual([
        'halvet://resources/.github/ci.yml',
        'halvet://resources/large.txt',
      ]);
      expect(server.get('halvet://resources/large.txt') === large).toBe(true);
      expect(await service.syncRuleNow(rule!.id)).toMatchObject({ ok: true, uploadedCount: 0 });

      // Folders of all machines sync, whichever machine is active.
      await write('笔记/later.txt', 'more');
      active.mockResolvedValue(null);
      expect(await service.syncRuleNow(rule!.id)).toMatchObject({ ok: true, uploadedCount: 1 });
      expect((await service.getState()).rules[0]?.leftOut).toEqual({
        link: { count: 1, names: ['link'] },
      });

      // What can't be read isn't taken for deleted.
      await chmod(join(root, '笔记/.github'), 0);
      await chmod(join(root, '笔记/later.txt'), 0);
      const { state } = await service.syncRuleNow(rule!.id);
      await chmod(join(root, '笔记/.github'), 0o700);
      expect(state.rules[0]).toMatchObject({
        syncedFilesCount: 3,
        removedFiles: { count: 0 },
        leftOut: { unreadable: { count: 2, names: expect.arrayContaining(['.github', 'later.txt']) } },
      });

      await rm(join(root, '笔记'), { recursive: true });
      expect(await service.syncRuleNow(rule!.id, { isSilent: true })).toMatchObject({
        ok: false,
        error: '远端目录不存在或不可访问（Test machine）',
      });
    } finally {
      vi.unstubAllEnvs();
      await sshd.close();
    }
  });
});

test('rules that could not be read are never replaced, and a change that cannot be stored is refused', async () => {
  await write('w/a.md', 'one');
  await write('other/b.md', 'two');
  const add = (service: FolderSyncService, name: string) =>
    service.addRule({ localPath: join(root, name), syncImmediately: false });
  const first = start().service;
  const { rule } = await add(first, 'w');
  const file = join(root, 'data', 'kx-desktop-folder-sync.json');
  await rename(file, `${file}.away`);
  await mkdir(file);
  expect(await first.toggleRule(rule!.id, false)).toMatchObject({ ok: false, state: { activeCount: 1 } });

  const restarted = start().service;
  await restarted.onApplicationBootstrap();
  expect(await add(restarted, 'other')).toMatchObject({ ok: false });
  await rm(file, { recursive: true });
  await rename(`${file}.away`, file);
  await add(restarted, 'other');
  expect((await start().service.getState()).rules.map(({ folderName }) => folderName)).toEqual([
    'other',
    'w',
  ]);
});
