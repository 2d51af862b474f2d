import { deserialize, serialize } from 'node:v8';
import { AccessRights, type Acl } from '../tree/access';
import { Tree, type TreeData } from '../tree/tree';
import { UserFiles } from '../tree/user-files';
import { type AccountData, Accounts } from './accounts';
import { Compile, type CompileData } from './compile';
import { Sessions } from './sessions';
import { type TaskConduct, type TaskRecord, Tasks } from './tasks';
import { Uploads } from './uploads';
import { Watches, type WatchRecord } from './watches';

/** The state that persists across restarts. */
interface SavedState {
  tree: TreeData;
  acls: Map<string, Acl>;
  tasks: TaskRecord[];
  watches: WatchRecord[];
  compile: CompileData;
  accounts: AccountData;
}

export class State {
  readonly tree: Tree;
  readonly rights: AccessRights;
  readonly tasks: Tasks;
  readonly uploads = new Uploads();
  readonly sessions: Sessions;
  readonly watches: Watches;
  readonly compile: Compile;
  readonly accounts: Accounts;

  constructor(
    readonly groups: Record<string, string[]>,
    conduct: TaskConduct,
    saved: Partial<SavedState> & Pick<SavedState, 'accounts'>,
  ) {
    this.tree = new Tree(saved.tree);
    this.rights = new AccessRights(groups, saved.acls);
    this.tasks = new Tasks(conduct, saved.tasks);
    this.sessions = new Sessions(this.tree, this.tasks);
    this.watches = new Watches(this.tasks, saved.watches);
    this.compile = new Compile(this.tasks, saved.compile);
    this.accounts = new Accounts(saved.accounts);
  }

  filesOf(user: string): UserFiles {
    return new UserFiles(this.tree, this.rights, user);
  }

  /** Starts what is scheduled for now. */
  runDue(): void {
    this.compile.runDue((user) => this.filesOf(user));
    this.watches.runDue((user) => this.filesOf(user));
  }

  pack(): Uint8Array {
    const saved: SavedState = {
      tree: this.tree.data,
      acls: this.rights.lists,
      tasks: this.tasks.records,
      watches: this.watches.records,
      compile: this.compile.data,
      accounts: this.accounts.data,
    };
    return serialize(saved);
  }
}

export function unpackState(packed: Uint8Array): SavedState {
  return deserialize(packed);
}
