import { expect, test } from 'vitest';
import { ServerControl } from '../../sample-server/testing/server-control';
import { TestClient } from '../../sample-server/testing/test-client';
import { browserPage } from '../file-browser/testing/browser-page';
import { treeRow } from '../testing/preview-driver';
import { sharedGallery } from '../testing/shared-by-file';

const gallery = sharedGallery({ server: {} });
const { press, waitForText } = browserPage(gallery);

const HANDBOOK = 'halvet://resources/handbook';

/** Another manager's client. */
const client = () => new TestClient(gallery.server!, gallery.server!.apiKey);
const storedAcl = () => client().result('GET', `/api/v1/acl?uri=${HANDBOOK}`);
const grant = (levels: Record<string, string>) => {
  const entries = Object.entries(levels).map(([id, level]) => ({ principal: `user:${id}`, level }));
  return client().result('PUT', '/api/v1/acl', { uri: HANDBOOK, acl_mode: 'inherit', entries });
};

test('a manager adds a group, stops the inheritance by removing it, and restores the inheritance', async () => {
  const { page } = gallery;
  await gallery.show('file-workflows', { example: 'Access control' });
  await press('可管理');
  await press('管理权限');
  await page.locator('.kx-file-browser-acl__add input').click();
  await press('Group');
  await page.locator('.kx-file-browser-acl__candidate .kx-checkbox').click();
  await press('添加');
  await waitForText('直接授权');
  expect(await storedAcl()).toMatchObject({ acl_mode: 'inherit', direct_entries: [{ level: 'read' }] });

  await page.locator('.kx-file-browser-acl__level[aria-label^="group:"]:not([aria-disabled])').click();
  await press('移除权限', 'menuitem');
  await waitForText('停止继承上级权限？');
  expect(await storedAcl()).toMatchObject({ acl_mode: 'inherit' });
  await press('确定');
  await waitForText('当前节点不继承父目录的权限。');

  await press('恢复继承');
  await waitForText('恢复继承上级权限？');
  await press('恢复继承');
  await page.waitForSelector('.kx-file-browser-acl__heading:focus');
  expect(await storedAcl()).toMatchObject({ direct_entries: [] });
});

test("a changed level leaves another manager's new grant, and doesn't replace a level that is no longer shown", async () => {
  const { page } = gallery;
  const choose = async (level: string) => {
    await page.locator('.kx-file-browser-acl__level[aria-label^="user:mara"]:not([aria-disabled])').click();
    await press(level, 'menuitemradio');
  };
  await grant({ mara: 'read' });
  await gallery.show('file-workflows', { example: 'Access control' });
  await press('可管理');
  await press('管理权限');
  await page.waitForSelector('.kx-file-browser-acl__level[aria-label^="user:mara"]');
  await grant({ mara: 'read', newcomer: 'write' });
  await choose('可编辑');
  await page.waitForSelector('.kx-file-browser-acl__level[aria-label^="user:newcomer"]');
  expect(await storedAcl()).toMatchObject({
    direct_entries: [
      { principal: 'user:mara', level: 'write' },
      { principal: 'user:newcomer', level: 'write' },
    ],
  });

  await grant({ mara: 'read' });
  await choose('可管理');
  await waitForText('此权限在此期间已变更');
  expect(await storedAcl()).toMatchObject({ direct_entries: [{ principal: 'user:mara', level: 'read' }] });
});

test('a grant is saved although the dialog was closed while the server was silent', async () => {
  const { page } = gallery;
  await grant({ mara: 'read' });
  await gallery.show('file-workflows', { example: 'Access control' });
  await press('可管理');
  await press('管理权限');
  await page.locator('.kx-file-browser-acl__level[aria-label^="user:mara"]:not([aria-disabled])').click();
  const silent = { method: 'PUT', path: '/api/v1/acl', silentAfter: 0, silentMs: 2000, times: 1 };
  await new ServerControl(gallery.server!).addFault(silent);
  await press('可编辑', 'menuitemradio');
  await press('关闭权限管理');
  await page.waitForSelector('.kx-file-browser-acl', { hidden: true });
  await waitForText('权限已保存');
  expect(await storedAcl()).toMatchObject({ direct_entries: [{ principal: 'user:mara', level: 'write' }] });
});

test('the source picker reveals what is chosen, and adds a directory found by name', async () => {
  const { page } = gallery;
  await gallery.show('file-workflows', { example: 'Pickers' });
  await press('source');
  await page.waitForSelector(`${treeRow('halvet://resources/payments-api/src')}[aria-selected="true"]`);
  await page.type('.kx-context-picker__search input', 'NORTH');
  await page.locator(treeRow('halvet://resources/partners/north-cove')).click();
  await press('确定');
  expect(await page.$eval('output', (output) => output.textContent)).toBe(
    'halvet://resources/payments-api/src, halvet://resources/partners/north-cove',
  );
});
