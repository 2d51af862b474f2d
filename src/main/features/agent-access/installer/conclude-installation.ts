import { textFor } from '@desktop-kit/services/interface-language';
import type { InstallOutcome } from '../agent-machine';
import type { ConfigurationResult } from '../configuration/kxcli-conf-file';
import { endOfOutput } from './installer-output';

/** Adds the installer's output to its outcome, and after a success updates the machine's configuration. */
export async function concludeInstallation<Outcome extends InstallOutcome>(
  outcome: Outcome,
  output: string,
  configure: (() => Promise<ConfigurationResult>) | undefined,
): Promise<Outcome> {
  // All agents of the machine use this file, so it changes only after a success.
  const configuration = outcome.ok ? await configure?.() : undefined;
  const warning =
    configuration && !configuration.ok
      ? textFor(
          `；kxcli.conf 未更新：${configuration.error}`,
          `; kxcli.conf wasn't updated: ${configuration.error}`,
        )
      : '';
  return { output: endOfOutput(output), ...outcome, message: outcome.message + warning };
}
