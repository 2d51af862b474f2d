import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { temporaryFolder } from '@testing/temporary-folder';

/** Records a program's arguments, one per line. */
export const NOTE_ARGUMENTS = 'printf "%s\\n" "$@" > "$0.arguments"';

/**
 * Makes these bash scripts the only programs on the PATH. Returns a function that reads what they recorded.
 */
export function installPrograms(scripts: Record<string, string>): (note: string) => string | undefined {
  const folder = temporaryFolder();
  for (const [name, script] of Object.entries(scripts)) {
    writeFileSync(join(folder, name), `#!/bin/bash\n${script}\n`, { mode: 0o755 });
  }
  process.env.PATH = folder;
  return (note) => {
    try {
      return readFileSync(join(folder, note), 'utf8');
    } catch {
      return undefined;
    }
  };
}
