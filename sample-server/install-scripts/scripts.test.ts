import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { chmodSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { PRODUCT_SETTINGS } from '@config/product.config';
import { temporaryFolder } from '@testing/temporary-folder';
import { beforeEach, expect, test } from 'vitest';
import { INSTALL_SCRIPTS, PLUGIN_VERSION } from './scripts';

let home: string;
beforeEach(() => {
  home = temporaryFolder();
});

function put(path: string, text: string) {
  mkdirSync(dirname(join(home, path)), { recursive: true });
  writeFileSync(join(home, path), text);
}
const json = (path: string) => JSON.parse(readFileSync(join(home, path), 'utf8'));

/** Runs the bash script as the client does: on standard input, with a home of its own. */
function install(harness: string, language = 'en'): string {
  const flags = [
    '--yes',
    '--harness',
    harness,
    '--url',
    'http://127.0.0.1:9',
    '--api-key',
    "it's",
    '--lang',
    language,
  ];
  const env = { HOME: home, PATH: `${join(home, 'bin')}:${dirname(process.execPath)}:/usr/bin:/bin` };
  return execFileSync('bash', ['-s', '--', ...flags], { input: INSTALL_SCRIPTS.bash, env, encoding: 'utf8' });
}

test('The product settings hold the digests of both scripts', () => {
  const digest = (script: string) => createHash('sha256').update(script).digest('hex');
  expect(PRODUCT_SETTINGS.installScriptSha256).toEqual({
    bash: digest(INSTALL_SCRIPTS.bash),
    powershell: digest(INSTALL_SCRIPTS.powershell),
  });
});

test('An installation joins what an agent has, and repeats without doubles', () => {
  put('bin/claude', '');
  chmodSync(join(home, 'bin/claude'), 0o755);
  put('.claude/settings.json', '{"theme":"dark","hooks":{"Stop":[{"hooks":[{"command":"mine"}]}]}}');
  install('claude,cli');
  install('claude,cli');
  expect(json('.quorindale/kxcli.conf')).toEqual({ url: 'http://127.0.0.1:9', api_key: "it's" });
  const { theme, hooks } = json('.claude/settings.json');
  expect([theme, hooks.Stop.length, hooks.SessionStart.length]).toEqual(['dark', 2, 1]);
  const installed = json('.claude/plugins/installed_plugins.json').plugins['quorindale-memory@quorindale'];
  expect(installed).toEqual([expect.objectContaining({ version: PLUGIN_VERSION })]);
});

test.each([
  ['en', 'Not done:', '- codex: codex not found in PATH', '- Cannot reach http://127.0.0.1:9'],
  ['zh', '未完成：', '- codex：PATH 中未找到 codex', '- 无法连接 http://127.0.0.1:9'],
])('What could not be done is listed (%s)', (language, ...lines) => {
  expect(install('codex', language).split('\n')).toEqual(expect.arrayContaining(lines));
});
