import { execFile } from 'node:child_process';
import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import { hostname, networkInterfaces } from 'node:os';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { findFreeLocalPort } from '@main/features/remote-machine/testing/local-port';
import { expect, onTestFinished } from 'vitest';
import { writeSampleHome } from '../sample-server/home/sample-home';
import { startSampleServer } from '../sample-server/start';
import { missingSshd, startTestSshd } from '../src/main/features/remote-machine/testing/sshd';
import { until } from './testing/application';
import { applicationTest as test } from './testing/application-test';

/** Returns the ids of the processes that carry a tunnel's connections. */
async function carriersTo(port: number): Promise<number[]> {
  const { stdout } = await promisify(execFile)('ps', ['-A', '-ww', '-o', 'pid=,args=']);
  const lines = stdout.split('\n').filter((line) => line.includes(' -W ') && line.includes(` -p ${port} `));
  return lines.map((line) => Number.parseInt(line, 10));
}

test.skipIf(missingSshd)(
  "a machine's own server is used through a tunnel, which ends with us",
  async ({ folder, start }) => {
    const server = await startSampleServer();
    const home = join(folder, 'machine');
    await mkdir(join(home, '.quorindale'), { recursive: true });
    const configuration = {
      url: server.services.api.replace('127.0.0.1', 'localhost'),
      api_key: server.apiKey,
    };
    await writeFile(join(home, '.quorindale/kxcli.conf'), JSON.stringify(configuration));
    const sshd = await startTestSshd({ home });
    try {
      const application = await start({ environment: sshd.env });
      const { call } = application;
      const { host, port, username, identityFile } = sshd;
      const machine = { host, port, username, identityFile, source: 'manual', activate: true } as const;
      expect(await call('machines.save', machine)).toMatchObject({ ok: true });
      const { state, message } = await call('credentials.import-local');
      expect(message).toContain('已通过 SSH 隧道');
      expect(state.profiles).toMatchObject([{ viaSshTunnel: true }]);
      const list = async () => (await call('workbench.list-dir', {})).ok;
      expect(await list()).toBe(true);

      for (const pid of await carriersTo(port)) process.kill(pid, 'SIGKILL');
      // The shared login may carry one more request before it notices.
      await until(Date.now() + 5000, async () => (await list()) && (await carriersTo(port)).length > 0);
      application.process.kill('SIGKILL');
      await until(Date.now() + 5000, async () => (await carriersTo(port)).length === 0);
    } finally {
      await sshd.close();
      await server.close();
    }
  },
);

/** Starts a server and a machine with a week of agents' work, whose configuration names that server. */
async function startMachine(folder: string, options: Partial<Parameters<typeof startTestSshd>[0]> = {}) {
  const server = await startSampleServer();
  const home = join(folder, 'machine');
  await writeSampleHome(home, { connection: { url: server.services.api, apiKey: server.apiKey } });
  const sshd = await startTestSshd({ home, ...options });
  onTestFinished(async () => {
    await sshd.close();
    await server.close();
  });
  const { port, username, identityFile } = sshd;
  const address = { port, username, identityFile, name: 'lab', source: 'manual', activate: true } as const;
  return { server, sshd, home, address };
}

test.skipIf(missingSshd)(
  'a machine that stops answering keeps its last lists, marked as old, until it is back',
  async ({ folder, start }) => {
    const { server, sshd, address } = await startMachine(folder);
    const { call, page } = await start({ environment: sshd.env, settings: server.productSettings });
    await call('machines.save', { ...address, host: sshd.host });
    await call('credentials.save-and-connect', { baseUrl: server.services.api, apiKey: server.apiKey });
    await call('preferences.update', { onboardingCompleted: true, language: 'zh-CN' });
    await page.reload();
    await page.locator('[data-nav="agents"]').click();
    await page.locator('.kx-agent-sidebar ::-p-text(全部 Agent)').click();
    const pending = '.kx-pending-table li';
    await page.waitForSelector(pending);
    const rescan = async () => {
      await page.locator('.kx-hub-bar__refresh:not(:disabled)').click();
      await page.waitForSelector('.kx-hub-bar__refresh:not(:disabled)');
    };

    await sshd.pause();
    await rescan();
    await page.waitForSelector('.kx-unread-machine ::-p-text(远端拒绝连接)');
    expect(await page.$$(pending)).not.toEqual([]);
    const texts = await page.$eval('.kx-agent-hub', (hub) => hub.textContent);
    expect(texts).toContain('已安装 17');
    expect(texts).not.toContain('均已同步');

    await sshd.resume();
    await page.locator('.kx-unread-machine button').click();
    await page.waitForSelector('.kx-unread-machine', { hidden: true });
    expect(await page.$$(pending)).not.toEqual([]);
  },
);

/** An address of this computer that isn't a loopback one. */
const lanAddress = Object.values(networkInterfaces())
  .flatMap((addresses) => addresses ?? [])
  .find(({ family, internal }) => family === 'IPv4' && !internal)?.address;

test.skipIf(missingSshd || !lanAddress)(
  'a machine behind a jump host and interactive ssh settings: all is listed, and the key stays in the tunnel',
  async ({ folder, start }) => {
    // In our own network, the machine's address belongs to a stranger.
    const heard: string[] = [];
    const stranger = createServer((request, response) => {
      heard.push(`${request.headers.authorization}`);
      response.end('{"status":"ok","result":{"status":"ok"}}');
    });
    const forwarded = await findFreeLocalPort();
    const { server, sshd, home, address } = await startMachine(folder, {
      // Without a line feed.
      shellStart: 'printf Welcome',
      clientSettings: `
Host lab
  HostName ${lanAddress}
  HostKeyAlias lab
  ProxyCommand ${process.execPath} -e "const s=require('net').connect(%p,'127.0.0.1');process.stdin.pipe(s);s.pipe(process.stdout)"
  RequestTTY force
  RemoteCommand tmux
  LocalForward ${forwarded} 127.0.0.1:9
Match host elsewhere
  User nobody`,
    });
    const { port } = new URL(server.services.api);
    await new Promise<void>((done) => stranger.listen(Number(port), lanAddress, done));
    onTestFinished(() => void stranger.close());

    const { call } = await start({ environment: sshd.env });
    expect(await call('machines.save', { ...address, host: 'lab' })).toMatchObject({
      ok: true,
      machine: { remoteHostname: hostname() },
      state: { sshConfigHosts: [{ alias: 'lab', hostName: lanAddress }] },
    });
    const { message, state } = await call('credentials.import-local');
    expect(message).toContain('已通过 SSH 隧道');
    expect(state.profiles).toMatchObject([{ baseUrl: server.services.api, viaSshTunnel: true }]);
    expect((await call('workbench.list-dir', {})).ok).toBe(true);
    expect(heard).toEqual([]);

    const { items } = await call('agent-access.detect', {});
    expect(items.filter(({ detected }) => detected)).toHaveLength(17);
    for (const route of ['memory-hub.list', 'skills-hub.list'] as const) {
      expect(await call(route)).toMatchObject({ items: expect.arrayContaining([expect.anything()]) });
    }
    expect(
      (await call('activity.list-page', {})).items.map(({ sourceFilePath }) => sourceFilePath),
    ).toContainEqual(expect.stringContaining(home));
    // The user's own forward is still free.
    const own = createServer();
    await new Promise<void>((done) => own.listen(forwarded, '127.0.0.1', done));
    own.close();
  },
);

/** A Node.js that takes its time over everything but its version. */
const slowNode = (seconds: number) =>
  `#!/bin/sh\n[ "$1" = -v ] || sleep ${seconds}\nexec ${process.execPath} "$@"\n`;

test.skipIf(missingSshd)(
  'an installation survives a broken connection there, and the end of the application here',
  async ({ folder, start }) => {
    const seconds = Number(process.env.KX_TEST_INSTALL_SECONDS ?? 3);
    const { server, sshd, home, address } = await startMachine(folder);
    const own = join(folder, 'home');
    const notices = join(folder, 'notices');
    await writeSampleHome(own, { agents: ['mosk'] });
    const programs: Record<string, string> = {
      [join(home, '.nvm/versions/node/v20.0.0/bin/node')]: slowNode(seconds),
      [join(own, '.nvm/versions/node/v20.0.0/bin/node')]: slowNode(seconds),
      [join(folder, 'bin/notify-send')]: `#!/bin/sh\necho "$@" >>${notices}\n`,
    };
    for (const [path, text] of Object.entries(programs)) {
      await mkdir(dirname(path), { recursive: true });
      await writeFile(path, text, { mode: 0o755 });
    }
    const environment = { ...sshd.env, PATH: `${join(folder, 'bin')}:/usr/bin:/bin` };
    const options = { environment, settings: server.productSettings };
    const first = await start(options);
    await first.call('machines.save', { ...address, host: sshd.host });
    await first.call('credentials.import-local');

    const there = first.call('agent-access.install', { agentId: 'codex' });
    await until(Date.now() + 20_000, () => runningInstallation(home));
    await new Promise((done) => setTimeout(done, (seconds * 1000) / 2));
    await sshd.pause();
    await new Promise((done) => setTimeout(done, 1000));
    await sshd.resume();
    expect(await there).toMatchObject({ ok: true, message: '已在远端 lab 完成 Codex 插件安装' });
    expect(await runningInstallation(home)).toBeUndefined();

    await first.call('machines.set-active', { machineId: 'local' });
    await first.call('credentials.save-and-connect', { baseUrl: server.services.api, apiKey: server.apiKey });
    first.call('agent-access.install', { agentId: 'mosk' }).catch(() => {});
    await until(Date.now() + 20_000, () => runningInstallation(own));
    await first.stop();
    const second = await start(options);
    const told = () => readFile(notices, 'utf8').catch(() => '');
    await until(Date.now() + (seconds + 20) * 1000, async () => (await told()).includes('插件安装完成'));
    const { items } = await second.call('agent-access.detect', {});
    expect(items.find(({ id }) => id === 'mosk')).toMatchObject({ pluginStatus: 'ready' });
    expect(await runningInstallation(own)).toBeUndefined();
  },
);

async function runningInstallation(home: string): Promise<string | undefined> {
  const names = await readdir(join(home, '.quorindale/installations')).catch(() => []);
  return names.find((name) => name !== 'connected');
}
