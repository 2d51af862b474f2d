import { readFileSync } from 'node:fs';

/** The newest plug-in, which the scripts install and the release files announce. */
export const PLUGIN_VERSION = '1.4.2';

export const INSTALL_SCRIPTS = { bash: compose('install.sh'), powershell: compose('install.ps1') };

/**
 * Both scripts embed the same program. The client runs them only if their digests match the product settings.
 */
function compose(name: string): string {
  const installer = read('installer.mjs').replace('@@VERSION@@', PLUGIN_VERSION).trimEnd();
  return read(name).replace('@@INSTALLER@@', () => installer);
}

function read(name: string): string {
  return readFileSync(new URL(name, import.meta.url), 'utf8');
}
