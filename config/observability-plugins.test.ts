import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { GantrelMonitor } from '@desktop-kit/plugins/gantrel';
import { GoskClient, GoskController } from '@desktop-kit/plugins/gosk';
import { Logger } from '@nestjs/common';
import { fake } from '@testing/fake';
import { temporaryFolder } from '@testing/temporary-folder';
import { beforeEach, expect, test, vi } from 'vitest';
import type { DesktopRuntimeEnvironment } from '../desktop-kit/services/runtime-environment';
import { createGantrelConfig, createGoskConfig } from './observability.config';

let userDataPath: string;
beforeEach(() => {
  userDataPath = temporaryFolder();
});

const analytics = () => new GoskController(new GoskClient(createGoskConfig(), userDataPath));
const runtimeConfig = (bid?: string) =>
  new GantrelMonitor(
    createGantrelConfig(bid),
    fake<DesktopRuntimeEnvironment>({ userDataPath, version: '1.2.3' }),
  ).runtimeConfig();

test('only allowed events and properties are recorded, and none once the user has refused', async () => {
  const log = vi.spyOn(Logger.prototype, 'log').mockImplementation(() => {});
  const event = { name: 'page_view', properties: { view: 'agents', path: '/home/a' } };
  expect(await analytics().eventTrack(event)).toEqual({ accepted: true });
  expect(await analytics().eventTrack({ name: 'key_pressed' })).toEqual({ accepted: false });
  await analytics().consentSet({ enabled: false });
  expect(await analytics().eventTrack(event)).toEqual({ accepted: false });
  expect(await analytics().consentGet()).toMatchObject({
    enabled: false,
    updatedAt: expect.stringMatching(/Z$/),
  });
  expect(log.mock.calls).toEqual([['kxd_page_view', expect.objectContaining({ view: 'agents' })]]);
  expect(log.mock.calls[0]![1]).not.toHaveProperty('path');
});

test('the device keeps its id, with monitoring and without', async () => {
  const disabled = await runtimeConfig();
  expect(disabled).toMatchObject({ enabled: false, release: '1.2.3', renderer: { blankScreen: false } });
  const enabled = await runtimeConfig(' id ');
  expect(enabled).toMatchObject({ bid: 'id', renderer: { blankScreen: { rootSelector: '#root' } } });
  expect([enabled.deviceId, disabled.deviceId]).toEqual(
    Array(2).fill(expect.stringMatching(/^[\da-f-]{36}$/)),
  );
  expect(enabled.deviceId).toBe(disabled.deviceId);
});

test('a damaged device file gets a new id that stays', async () => {
  const path = join(userDataPath, 'kx-desktop-device.json');
  writeFileSync(path, '{"deviceId":"x"}');
  const { deviceId } = await runtimeConfig();
  expect(JSON.parse(readFileSync(path, 'utf8'))).toEqual({ deviceId });
});
