import { LONGEST_HIDDEN_WHOLE } from '../../credentials/mask-secret';
import type { ActiveConnection } from '../active-connection';
import type { AgentSpec } from '../agent-catalog';
import { BASH_INSTALL_SCRIPT, POWERSHELL_INSTALL_SCRIPT } from './install-scripts';
import { powershellQuote, shellQuote } from './shell-quote';

/** For the user to read and to complete: it never holds the whole API key, and we never run it. */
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
  return `${start} --yes --harness ${harness} --url ${quote(baseUrl)} --api-key ${quote(maskKey(apiKey))}`;
}

function maskKey(apiKey: string): string {
  if (!apiKey) return '<YOUR_API_KEY>';
  return apiKey.length > LONGEST_HIDDEN_WHOLE ? `${apiKey.slice(0, 4)}****${apiKey.slice(-4)}` : '****';
}
