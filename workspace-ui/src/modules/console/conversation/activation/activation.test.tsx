/*
 * Tests the activation through the rendered console, with an adapter made of mocks. One test
 * follows a failed start and its retry, the other a bot that is not eligible.
 */
import { fireEvent, screen } from '@testing-library/react';
import type { ChatActivation } from '@workspace-ui/modules/console/options/chat-options';
import { renderInProvider } from '@workspace-ui/testing/render-in-provider';
import { expect, test, vi } from 'vitest';
import { Console } from '../../console';

const LOADING = { timeout: 20_000 };

test('A retry after a failed start checks first, and the conversation begins only when the bot is ready', async () => {
  const activation: ChatActivation = {
    // The first check finds 'not-started' and offers the button. The check made by the retry finds
    // 'ready', so `start` is not called a second time.
    isEligible: async () => true,
    getStatus: vi.fn().mockResolvedValueOnce('not-started').mockResolvedValue('ready'),
    start: vi.fn().mockRejectedValue(new Error('Timed out')),
  };
  const fetch = vi.fn(async () => Response.json({ result: [] }));
  renderInProvider(<Console chatOptions={{ activation }} />, { fetch });
  fireEvent.click(await screen.findByRole('button', { name: '开始使用 HalvetBot' }, LOADING));
  await screen.findByText('Timed out');
  expect(fetch).not.toHaveBeenCalled();

  fireEvent.click(screen.getByRole('button', { name: '重试' }));
  await expect.poll(() => fetch, LOADING).toHaveBeenCalled();
  expect(activation.start).toHaveBeenCalledTimes(1);
}, 60_000);

test('A bot that is not eligible loses its mode before the user opens it', async () => {
  // Being ineligible ends the check as 'disabled' before the status is asked, and that removes the
  // bot's mode.
  const activation = { isEligible: async () => false, getStatus: vi.fn(), start: vi.fn() };
  renderInProvider(<Console defaultMode="command" chatOptions={{ activation }} />);
  await expect.poll(() => screen.queryByRole('button', { name: 'HalvetBot' }), LOADING).toBeNull();
}, 60_000);
