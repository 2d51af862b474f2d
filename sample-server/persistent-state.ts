import { mkdir, readFile, rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { sampleContent } from './content/seed';
import type { SampleServerOptions } from './server-record';
import { GROUPS, MAIN_USER, startAccounts } from './start-accounts';
import { addStartState } from './start-state';
import { State, unpackState } from './state/state';
import type { TaskConduct } from './state/tasks';
import { plant } from './tree/plant';

export interface PersistentState {
  state: State;
  /** Signals that the state may need saving. */
  changed(): void;
  close(): Promise<void>;
}

const SAVE_DELAY_MS = 2000;

/** Loads the previous run's state from the folder, or else the sample content. */
export async function openPersistentState(
  options: SampleServerOptions,
  conduct: TaskConduct,
): Promise<PersistentState> {
  const { folder, content = [] } = options;
  const file = folder && join(folder, 'state.bin');
  const packed = file ? await readFile(file).catch(() => undefined) : undefined;
  const saved = packed && unpackState(packed);
  const state = new State(GROUPS, conduct, saved ?? { accounts: startAccounts(options) });
  if (saved) {
    const { data } = state.accounts;
    data.email = options.email?.toLowerCase() ?? data.email;
    data.password = options.password ?? data.password;
    data.users[0]!.apiKey = options.apiKey ?? data.users[0]!.apiKey;
  } else {
    plant(state.tree, state.rights, [...(await sampleContent()), ...content], MAIN_USER);
    addStartState(state);
  }

  const save = async () => {
    if (!file) return;
    await mkdir(folder, { recursive: true });
    // The file contains every user's API key.
    await writeFile(`${file}.new`, state.pack(), { mode: 0o600 });
    await rename(`${file}.new`, file);
  };
  let timer: NodeJS.Timeout | undefined;
  return {
    state,
    changed: () => {
      clearTimeout(timer);
      timer = setTimeout(save, SAVE_DELAY_MS);
    },
    close: async () => {
      clearTimeout(timer);
      await save();
    },
  };
}
