import { expect, test } from 'vitest';
import type { HalvetBotService } from '../../options/bot-service';
import { SessionListStore } from './session-list-store';

test('a failed removal gives its reason, by which the dialog knows whether it may have been done', async () => {
  const reason = new Error('Gateway Timeout');
  const service = { listSessions: async () => [], removeSession: () => Promise.reject(reason) };
  const store = new SessionListStore(service as unknown as HalvetBotService);
  store.start();
  await expect(store.remove('a')).rejects.toBe(reason);
});
