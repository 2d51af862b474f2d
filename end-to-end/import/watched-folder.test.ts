import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { revealRow, treeRow } from '../testing/preview-driver';
import { readServerFile } from '../testing/read-server-file';
import { sharedWorkspace } from '../testing/shared-by-file';
import { importDriver, writeFiles } from './testing/import-driver';

const workspace = sharedWorkspace();
const POLL = { timeout: 20_000 };
const DIRECTORY = 'halvet://resources/plans/';

const read = () => readServerFile(workspace, `${DIRECTORY}a.md`);
afterEach(() => expect(workspace.problems).toEqual([]));

test("a colleague's text asks for the user, and is kept or replaced as the user chooses", async () => {
  const { page, home, api, call } = workspace;
  const imports = importDriver(page);
  await writeFiles(home, ['plans/a.md']);
  await revealRow(page, 'halvet://resources/handbook');
  await imports.open('folder-watch');
  await call('folder-sync.add-rule', { localPath: join(home, 'plans'), targetUri: DIRECTORY });
  await page.waitForSelector('li[data-status="synced"] ::-p-text(a.md)');
  await page.waitForSelector(treeRow('halvet://resources/plans'));

  const temp_file_id = await api.upload('theirs', 'a.md');
  await api.result('POST', '/api/v1/resources', { temp_file_id, parent: DIRECTORY });
  await expect.poll(read, POLL).toBe('theirs');
  await writeFile(join(home, 'plans/a.md'), 'ours');
  const conflict = '1 个文件在服务器上另有内容，未被替换：a.md';
  await imports.waitForText(conflict);
  await imports.close();
  await imports.open('folder-watch', '1 待处理');
  await imports.click('保留服务器上的版本');
  await page.waitForSelector(`::-p-text(${conflict})`, { hidden: true });
  expect(await read()).toBe('theirs');

  await writeFile(join(home, 'plans/a.md'), 'ours, edited');
  await imports.waitForText(conflict);
  await imports.click('用本目录的版本替换');
  await expect.poll(read, POLL).toBe('ours, edited');
  // The next test switches the connection, which would stop a sync that is still running.
  await page.waitForSelector('::-p-text(1 个文件在服务器上另有内容)', { hidden: true });
});

test('a folder of another connection is taken over, and only what its server lacks is sent', async () => {
  const { page, server, call, control } = workspace;
  const imports = importDriver(page);
  const baseUrl = server.services.api.replace('127.0.0.1', 'localhost');
  await call('credentials.save-and-connect', { baseUrl, apiKey: server.apiKey });
  await page.reload();
  await page.waitForSelector('.kx-file-browser');
  await control.reset();
  await imports.open('folder-watch');
  await imports.waitForText('1 个目录属于其他连接或数据空间');
  await imports.click('改为同步到当前连接');
  await page.waitForSelector('.kx-folder-watch ::-p-text(实时监控中)');
  expect(await control.requests('temp_upload')).toEqual([]);
});
