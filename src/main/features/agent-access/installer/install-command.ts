import { maskCommandKey } from '@shared/install-command-key';
import { powershellQuote, shellQuote } from '@shared/shell-quote';
import type { ActiveConnection } from '../active-connection';
import type { AgentSpec } from '../agent-catalog';
import { BASH_INSTALL_SCRIPT, POWERSHELL_INSTALL_SCRIPT } from './install-scripts';

/** Builds the install command for display. It never contains the full API key, and we never run it. */
export function buildInstallCommand(
  spec: AgentSpec,
  { baseUrl, apiKey }: ActiveConnection,
  platform: NodeJS.Platform,
): string {
  if (spec.manualCommand) return spec.manualCommand;
  const isWindows = platform === 'win32';
  const quote = isWindows ? powershellQuote : shellQuote;
  const start = isWindows
    ? `& ([scriptblock]::Create((irm ${quote(POWERSHELL_INSTALL_SCRIPT.urls[0])})))`
    : `curl -fsSL ${quote(BASH_INSTALL_SCRIPT.urls[0])} | bash -s --`;
  const harness = quote(spec.installerHarness ?? spec.id);
  return `${start} --yes --harness ${harness} --url ${quote(baseUrl)} --api-key ${quote(maskCommandKey(apiKey))}`;
}
