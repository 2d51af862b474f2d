import { mkdir, readFile, rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { sampleContent } from './content/seed';
import type { SampleServerOptions } from './server-record';
import { GROUPS, MAIN_USER, startAccounts } from './start-accounts';
import { addStartState } from './start-state';
import { State, unpackState } from './state/state';
import type { TaskConduct } from './state/tasks';
import { plant } from './tree/plant';

export interface KeptState {
  state: State;
  /** Something may have to be saved. */
  changed(): void;
  close(): Promise<void>;
}

const SAVE_DELAY_MS = 2000;

/** The state of the last run from the folder, or the sample content. */
export async function openKeptState(options: SampleServerOptions, conduct: TaskConduct): Promise<KeptState> {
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
    // The keys of all users are in it.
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
