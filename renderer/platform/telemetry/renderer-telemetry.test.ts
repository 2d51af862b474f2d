import { fakeBridge } from '@renderer/testing/fake-bridge';
import { expect, test, vi } from 'vitest';
import { RendererTelemetry } from './renderer-telemetry';

test('consent that cannot be read counts as off', async () => {
  vi.stubGlobal('window', { desktop: fakeBridge({ 'gosk.consent.get': new Error('Unreadable') }).desktop });
  expect(await RendererTelemetry.getConsent()).toMatchObject({ enabled: false });
});
