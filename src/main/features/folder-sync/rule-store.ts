import { JsonFile } from '@desktop-kit/system/json-file';
import { fieldsOf, isRecord, readList } from '@shared/untyped-input';
import { type FolderSyncRule, parseRule } from './sync-rule';

interface RulesFile {
  rules: FolderSyncRule[];
  version: 2;
}

/** The rules in memory, the newest first. Runs change them in place; `save` writes them all. */
export class RuleStore {
  #file: JsonFile<RulesFile>;
  #loading?: Promise<void>;
  #readError?: Error;
  #rules: FolderSyncRule[] = [];

  constructor(path: string) {
    this.#file = new JsonFile(path, parseRulesFile);
  }

  /** Reads the file once. While it can't be read there are no rules, and each call tries again. */
  load(): Promise<unknown> {
    // Unlike `read`, a no-op update distinguishes an unreadable file from an empty one.
    this.#loading ??= this.#file
      .update((stored) => stored)
      .then(
        ({ rules }) => {
          // The file's value is frozen.
          this.#rules = structuredClone(rules);
          this.#readError = undefined;
        },
        (error) => {
          this.#readError = error;
          this.#loading = undefined;
        },
      );
    return this.#loading;
  }

  get rules(): readonly FolderSyncRule[] {
    return this.#rules;
  }

  find(id: string): FolderSyncRule | undefined {
    return this.#rules.find((rule) => rule.id === id);
  }

  add(rule: FolderSyncRule): void {
    this.#rules = [rule, ...this.#rules];
  }

  remove(id: string): void {
    this.#rules = this.#rules.filter((rule) => rule.id !== id);
  }

  /** Throws when the file couldn't be read, rather than replace the rules that it holds. */
  async save(): Promise<void> {
    if (this.#readError) throw this.#readError;
    await this.#file.update(() => ({ rules: this.#rules, version: 2 }));
  }
}

function parseRulesFile(raw: unknown, leaveOut: () => void): RulesFile {
  if (raw !== undefined && !isRecord(raw)) throw new Error('not a list of rules');
  return { rules: readList(fieldsOf(raw).rules, parseRule, leaveOut), version: 2 };
}
