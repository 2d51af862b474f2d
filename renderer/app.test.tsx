import { act, cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { App } from './app';
import { DISCONNECTED_SNAPSHOT } from './platform/ipc/defaults';
import { fakeBridge } from './testing/fake-bridge';

let bridge: ReturnType<typeof fakeBridge>;

beforeEach(() => {
  bridge = fakeBridge({
    'credentials.get-state': new Error('offline'),
    'machines.get-state': new Error('offline'),
    'updater.state': new Error('offline'),
    'workbench.get-snapshot': DISCONNECTED_SNAPSHOT,
    'preferences.update': { language: 'zh-CN', theme: 'light', onboardingCompleted: true },
  });
  Object.assign(window, { desktop: bridge.desktop });
});
afterEach(() => {
  cleanup();
  Object.assign(window, { desktop: undefined });
});

const panels = () =>
  Object.fromEntries(
    [...document.querySelectorAll<HTMLElement>('[data-route-panel]')].map((panel) => [
      panel.dataset.routePanel,
      panel.hidden ? 'hidden' : 'shown',
    ]),
  );

test('the splash stands until the main process answers, then the shell in the stored look', async () => {
  let answer = () => {};
  bridge.answers['preferences.get'] = new Promise((resolve) => {
    answer = () => resolve({ language: 'en-US', theme: 'dark', onboardingCompleted: true });
  });
  render(<App />);
  expect(document.querySelector('.kx-boot-splash')).not.toBeNull();
  expect(document.querySelector('[data-app-shell]')).toBeNull();
  await act(async () => answer());
  expect(await screen.findByText('Not connected to Quorindale')).toBeTruthy();
  expect(document.documentElement.dataset.theme).toBe('dark');
  expect(document.querySelector('.kx-boot-splash')).toBeNull();
});

test('a page is made at its first visit, and stays', async () => {
  bridge.answers['preferences.get'] = { language: 'en-US', theme: 'light', onboardingCompleted: true };
  render(<App />);
  const user = userEvent.setup();
  await user.click(await screen.findByRole('button', { name: 'Agent' }));
  expect(panels()).toEqual({ workspace: 'hidden', agents: 'shown' });
  const page = document.querySelector('[data-route-panel="workspace"]')!.firstChild;
  await user.click(screen.getByRole('button', { name: 'Workspace' }));
  expect(panels()).toEqual({ workspace: 'shown', agents: 'hidden' });
  expect(document.querySelector('[data-route-panel="workspace"]')!.firstChild).toBe(page);
  expect(document.querySelectorAll('[data-topbar-slot]:not([hidden])')).toHaveLength(1);
  const views = bridge.requests.filter(({ route }) => route === 'gosk.event.track').map(({ input }) => input);
  expect(views).toMatchObject(['workspace', 'agents', 'workspace'].map((view) => ({ properties: { view } })));
});
