import { act, cleanup, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type LayerRole, PreviewLayers, type ProbeStatus } from './preview-layers';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

function startAtA() {
  const roles: Record<string, LayerRole> = {};
  const layers = (identity: string, needsLoad = true) => (
    <PreviewLayers identity={identity} needsLoad={needsLoad}>
      {(role) => {
        roles[identity] = role;
        return identity;
      }}
    </PreviewLayers>
  );
  const { rerender, container } = render(layers('A'));
  return {
    roles,
    show: (identity: string, needsLoad?: boolean) => rerender(layers(identity, needsLoad)),
    report: (identity: string, status: ProbeStatus) => act(() => roles[identity]?.onProbeStatus?.(status)),
    seen: () =>
      [
        container.querySelector('.kx-file-preview__layer:not([aria-hidden])')?.textContent,
        screen.queryByRole('status') ? 'overlay' : 'plain',
      ].join(' '),
  };
}

const wait = (ms: number) => act(() => void vi.advanceTimersByTime(ms));

test.each([
  ['ready', 100, 'B plain'],
  ['ready', 200, 'A overlay'],
  ['ready', 400, 'B plain'],
  ['failed', 200, 'B plain'],
  ['confirm', 200, 'B plain'],
] as const)('content that is %s after %i ms shows "%s", and alone from 400 ms', (status, ms, expected) => {
  const { show, report, seen } = startAtA();
  show('B');
  wait(ms);
  report('B', status);
  expect(seen()).toBe(expected);
  wait(400 - ms);
  expect(seen()).toBe('B plain');
});

test('content that needs no load replaces the old at once', () => {
  const { show, seen } = startAtA();
  show('B', false);
  expect(seen()).toBe('B plain');
});

test('after A, B, A the layer that stayed reports again, and B never appears', () => {
  const { show, report, seen, roles } = startAtA();
  show('B');
  wait(200);
  expect([roles.A?.reports, roles.B?.reports]).toEqual([false, false]);
  show('A');
  report('B', 'ready');
  wait(1000);
  expect([seen(), roles.A?.reports]).toEqual(['A plain', true]);
});
