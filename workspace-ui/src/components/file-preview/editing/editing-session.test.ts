import type { DraftStore, KeptDraft } from '@workspace-ui/context/draft-store';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { EditableDocument, FileEditingCapability } from '../model/file-editing-capability';
import { EditingSession } from './editing-session';

const source = { path: '', fileName: 'a.txt' };

/** Opens an editor on a file whose stored text is "one". */
async function open(
  kept = new Map<string, KeptDraft>(),
  save: FileEditingCapability['save'] = async () => undefined,
) {
  const drafts: DraftStore = {
    read: async (address) => kept.get(address),
    write: (address, value, base) => kept.set(address, { value, base, time: 0 }),
    remove: (address) => kept.delete(address),
    list: async () => [...kept.keys()],
    move: async () => {},
  };
  const restore = vi.fn<(document: EditableDocument) => void>();
  const tellOutcome = vi.fn();
  const session = new EditingSession(() => {}, drafts, tellOutcome);
  const loadDocument = async () => ({ content: 'one', origin: 'as loaded' });
  await session.start({ loadDocument, save, keptDrafts: { address: 'a', restore } }, source);
  return { session, kept, restore, tellOutcome };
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

/** Returns an editor whose save of "two" has got no answer within the time limit. */
async function saveWithoutAnswer() {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  let answer = () => {};
  const save = vi.fn<FileEditingCapability['save']>(
    () => new Promise((resolve) => (answer = () => resolve(undefined))),
  );
  const opened = await open(undefined, save);
  opened.session.updateDraft('two');
  void opened.session.save();
  await vi.advanceTimersByTimeAsync(30_000);
  return { ...opened, save, answer: () => answer() };
}

test('a save without an answer gives the draft back, which differs from everything until the end is known', async () => {
  const { session, answer, kept, tellOutcome } = await saveWithoutAnswer();
  const state = () => session.state.getSnapshot();
  expect(state()).toMatchObject({ phase: 'editing', problem: 'save-unanswered' });
  session.updateDraft('one');
  expect(state().dirty).toBe(true);
  session.updateDraft('two');
  answer();
  await vi.advanceTimersByTimeAsync(0);
  expect(state()).toMatchObject({ phase: 'editing', dirty: false, problem: undefined });
  expect([tellOutcome.mock.calls.length, kept.size]).toEqual([1, 0]);
});

test.each([
  ['two', 0],
  ['three', 1],
])('after leaving with %j, the end of the save leaves %i drafts', async (draft, count) => {
  const { session, answer, kept } = await saveWithoutAnswer();
  session.updateDraft(draft);
  session.close();
  answer();
  await vi.advanceTimersByTimeAsync(0);
  expect(kept.size).toBe(count);
});

test('the next save names the texts that may have arrived', async () => {
  const { session, save } = await saveWithoutAnswer();
  session.updateDraft('three');
  void session.save();
  expect(save).toHaveBeenLastCalledWith('three', expect.objectContaining({ sent: ['two'] }));
});
