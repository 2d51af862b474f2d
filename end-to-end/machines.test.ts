import { execFile } from 'node:child_process';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect } from 'vitest';
import { startSampleServer } from '../sample-server/start';
import { missingSshd, startTestSshd } from '../src/main/features/remote-machine/testing/sshd';
import { until } from './testing/application';
import { applicationTest as test } from './testing/application-test';

/** Returns the ids of the processes that hold a tunnel open. */
async function tunnelsTo(port: number): Promise<number[]> {
  const { stdout } = await promisify(execFile)('ps', ['-A', '-ww', '-o', 'pid=,args=']);
  const lines = stdout
    .split('\n')
    .filter((line) => line.includes(' -L 127.0.0.1:') && line.includes(`-p ${port} `));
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

      for (const pid of await tunnelsTo(port)) process.kill(pid, 'SIGKILL');
      expect(await list()).toBe(true);
      expect(await tunnelsTo(port)).not.toEqual([]);
      application.process.kill('SIGKILL');
      await until(Date.now() + 5000, async () => (await tunnelsTo(port)).length === 0);
    } finally {
      await sshd.close();
      await server.close();
    }
  },
);
