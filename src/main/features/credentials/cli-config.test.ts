import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { RemoteMachine } from '@shared/machines';
import { fake } from '@testing/fake';
import { temporaryFolder } from '@testing/temporary-folder';
import { afterEach, expect, test, vi } from 'vitest';
import type { RemoteMachineService } from '../remote-machine/remote-machine.service';
import { detectLocalQuorindaleConfig, detectRemoteQuorindaleConfig, parseKxCliConfText } from './cli-config';

afterEach(() => vi.unstubAllEnvs());

const KEY = 'kq-0123456789abcdef';

test.each([
  ['JSON', `{"base_url":"http://host:1/api/v1","api_key":" ${KEY} "}`, 'http://host:1'],
  ['JSON whose first address is blank', `{"url":"","base_url":"http://host:1","apiKey":"${KEY}"}`, null],
  ['JSON without a key', '{"url":"http://host:1"}', null],
  ['lines', `# mine\nURL = "http://old"\nbase_url=http://host:1\r\nApiKey = "${KEY}"\n`, 'http://host:1'],
  ['a line with a comment', `url=http://host:1 # mine\napi_key=${KEY}`, null],
  ['half a quote', `url="http://host:1\napi_key=${KEY}`, null],
  ['an unusable address', `url=ftp://host\napi_key=${KEY}`, null],
])('a configuration: %s', (_, text, baseUrl) => {
  expect(parseKxCliConfText(text)).toEqual(baseUrl && { baseUrl, apiKey: KEY });
});

test('this machine: the first readable configuration counts', async () => {
  const home = temporaryFolder();
  vi.stubEnv('HOME', home);
  vi.stubEnv('USERPROFILE', home);
  await mkdir(join(home, '.quorindale'));
  await writeFile(join(home, '.quorindale', 'kxcli.conf'), 'nonsense');
  await mkdir(join(home, 'quorindale-helper'));
  const earlier = join(home, 'quorindale-helper', 'quorindale-helper.json');
  await writeFile(earlier, JSON.stringify({ url: 'http://host:1', api_key: KEY }));

  expect(await detectLocalQuorindaleConfig()).toBeNull();
  expect(await detectLocalQuorindaleConfig(join(home, 'quorindale'))).toEqual({
    rawApiKey: KEY,
    detected: {
      baseUrl: 'http://host:1',
      machineId: 'local',
      machineName: '本机',
      maskedApiKey: 'kq-012••••cdef',
      profileName: 'Quorindale Helper 配置',
      sourceLabel: 'Quorindale Helper 历史配置',
      sourcePath: earlier,
    },
  });
});

test.each([
  ['http://localhost:1933', 'http://localhost:1933'],
  ['http://192.168.1.5:1933', 'http://192.168.1.5:1933'],
  ['https://db.example', undefined],
])('a remote machine names %s, which is reached from there: %s', async (baseUrl, remoteOriginalUrl) => {
  const machines = fake<RemoteMachineService>({
    readRemoteFile: async () => ({ ok: true, content: `url=${baseUrl}\napi_key=${KEY}` }),
  });
  const machine = fake<RemoteMachine>({ id: 'm1', name: 'Box' });
  const found = await detectRemoteQuorindaleConfig(machine, machines);
  expect(found?.detected).toMatchObject({ baseUrl, profileName: 'Box · kxcli.conf' });
  expect(found?.detected.remoteOriginalUrl).toBe(remoteOriginalUrl);
});
