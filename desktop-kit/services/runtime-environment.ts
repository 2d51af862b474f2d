export interface RuntimeFacts {
  /** The application's data folder. */
  userDataPath: string;
  platform: NodeJS.Platform;
  name: string;
  version: string;
}

export class DesktopRuntimeEnvironment implements RuntimeFacts {
  readonly userDataPath: string;
  readonly platform: NodeJS.Platform;
  readonly name: string;
  readonly version: string;

  constructor(facts: RuntimeFacts) {
    this.userDataPath = facts.userDataPath;
    this.platform = facts.platform;
    this.name = facts.name;
    this.version = facts.version;
  }
}
