import type { DraftStore, KeptDraft } from '@workspace-ui/context/draft-store';
import { expect, test, vi } from 'vitest';
import type { EditableDocument } from '../model/file-editing-capability';
import { EditingSession } from './editing-session';

const source = { path: '', fileName: 'a.txt' };

/** Opens an editor on a file whose stored text is "one". */
async function open(kept = new Map<string, KeptDraft>()) {
  const drafts: DraftStore = {
    read: async (address) => kept.get(address),
    write: (address, value, base) => kept.set(address, { value, base, time: 0 }),
    remove: (address) => kept.delete(address),
  };
  const restore = vi.fn<(document: EditableDocument) => void>();
  const session = new EditingSession(() => {}, drafts);
  const loadDocument = async () => ({ content: 'one', origin: 'as loaded' });
  await session.start(
    { loadDocument, save: async () => undefined, keptDrafts: { address: 'a', restore } },
    source,
  );
  return { session, kept, restore };
}

test.each<[string, (session: EditingSession) => unknown, boolean]>([
  ['saved', (session) => session.save(), false],
  ['given up', (session) => session.discard(), false],
  ['typed back to the stored text', (session) => session.updateDraft('one'), false],
  ['closed without a question', (session) => session.close(), true],
  [
    'given up for a way out that then failed',
    (session) => {
      session.abandon();
      session.updateDraft('three');
      session.close();
    },
    true,
  ],
])('whether a draft that is %s stays in the store', async (_, end, stays) => {
  const { session, kept } = await open();
  session.updateDraft('two');
  expect(kept.has('a')).toBe(true);
  await end(session);
  expect(kept.has('a')).toBe(stays);
});

test.each(['two', 'oone', 'on', '', 'one\none'])('the next session continues the draft %j', async (draft) => {
  const { session, kept } = await open();
  session.updateDraft(draft);
  session.close();
  const next = await open(kept);
  expect(next.session.state.getSnapshot()).toMatchObject({ phase: 'editing', draft, dirty: true });
  expect(next.restore).toHaveBeenCalledWith({ content: 'one', origin: 'as loaded' });
});
