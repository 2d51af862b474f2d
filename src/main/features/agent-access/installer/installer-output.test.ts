import { expect, test } from 'vitest';
import { extractInstallerErrorSummary, inspectInstallerZeroExitOutput } from './installer-output';

const long = 'x'.repeat(200);

test.each([
  ['nothing to report', '==> claude: 1.4.2\n!! Restart the agent\n', 'ok', undefined],
  [
    'a command that is missing',
    'Not done:\r\n- Cannot reach http://a\r\n- codex not found in PATH\r\n',
    'failed',
    'codex not found in PATH',
  ],
  ['a heading in colour', '\x1b[1;33m!! 未完成：\x1b[0m\n- 插件目录被占用\n', 'failed', '插件目录被占用'],
  ['bullets of another list', 'Not done:\n\n- Restart the agent\n', 'ok', undefined],
  [
    'a notice outside the list',
    '!! 未能通过 claude 安装 记忆 插件\n',
    'failed',
    '未能通过 claude 安装 记忆 插件',
  ],
  ['a refused key', '未完成:\n- 服务拒绝了该 API key\n', 'credential-warning', '服务拒绝了该 API key'],
  [
    'a server out of reach, outside the list',
    '!! Cannot reach http://a\n',
    'credential-warning',
    'Cannot reach http://a',
  ],
  ['a long reason', `Not done:\n- ${long}\n`, 'failed', `${long.slice(0, 159)}…`],
])('a run that ended well: %s', (_, output, kind, reason) => {
  expect(inspectInstallerZeroExitOutput(output)).toEqual({ kind, ...(reason && { reason }) });
});

test.each([
  ['==> start\nxx Node.js 18 or newer was not found\nSee the log\n', 'Node.js 18 or newer was not found'],
  ['error: no disk\n\n', 'no disk'],
  ['Failed_to_download_Quorindale_installer\n', 'Failed_to_download_Quorindale_installer'],
  ['first\nlast\n', 'last'],
  [' \n', undefined],
])('a run that failed with %j', (output, summary) => {
  expect(extractInstallerErrorSummary(output)).toBe(summary);
});
