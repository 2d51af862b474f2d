/*
 * Serves placeholder documentation pages, the agent guide catalog with its pictures, plugin
 * version lists and the install scripts. Most answers are built from constants, while the catalog
 * asks for the product settings anew on each request. The install script routes have their own
 * function, so the same two scripts can be offered at further addresses.
 */
import type { ProductSettings } from '@shared/product-settings';
import type { GuideLanguage } from '@workspace-ui/components/agent-connect/guides/guide-language';
import { agentPicture } from '../documentation/agent-picture';
import { guideCatalog } from '../documentation/guide-catalog';
import { file, json } from '../http/answer';
import { missing } from '../http/refusal';
import { get, type Route } from '../http/route';
import { INSTALL_SCRIPTS, PLUGIN_VERSION } from '../install-scripts/scripts';

const HARNESSES = [
  ...['claude', 'codex', 'antigravity', 'cursor', 'mosk', 'mosk-cn', 'mosk-cli', 'opencode', 'zcode', 'pi'],
  ...['kimicode', 'codebuddy', 'qoder', 'copilot', 'dsh', 'openclaw', 'hermes'],
];
// The interface fetches the catalog and pictures directly, so they need CORS.
const FOR_ALL_ORIGINS = { 'access-control-allow-origin': '*' };

/** `product` is a callback, because the catalog names services that start after this one. */
export function documentationRoutes(product: () => ProductSettings): Route[] {
  // The page name comes from the URL and is not checked against a list, so an unknown name also
  // gets a placeholder page.
  const page = (name: string) =>
    file(`# ${name}\n\nThe sample server keeps a place for this page.\n`, 'page.md');
  // The pattern /agents/:language/:page also fits /agents/en/agent-connect.v1.json, so the catalog
  // route stands before it. Keep specific paths ahead of general ones here.
  return [
    get('/dl/releases/latest/channels.json', () =>
      json({
        harnesses: Object.fromEntries(HARNESSES.map((name) => [name, { plugin_version: PLUGIN_VERSION }])),
      }),
    ),
    get('/dl/plugins/claude/marketplace.json', () =>
      json({ plugins: [{ name: 'quorindale-memory', version: PLUGIN_VERSION }] }),
    ),
    get('/agents/:language/agent-connect.v1.json', ({ params }) =>
      json(guideCatalog(languageOf(params.language!), product()), 200, FOR_ALL_ORIGINS),
    ),
    get('/agents/image/agent-connect/:file', ({ params }) =>
      file(agentPicture(params.file!), params.file!, FOR_ALL_ORIGINS),
    ),
    get('/agents/:language/:page', ({ params }) => page(params.page!)),
    get('/:language/agent-integrations/:page', ({ params }) => page(params.page!)),
    get('/:language/guides/:page', ({ params }) => page(params.page!)),
    ...installScriptRoutes('/dl/memory-plugin-shared/install.sh', '/dl/memory-plugin-shared/install.ps1'),
  ];
}

/** Every address serves the same bytes. */
export function installScriptRoutes(bash: string, powershell: string): Route[] {
  return [
    get(bash, () => file(INSTALL_SCRIPTS.bash, 'install.sh')),
    get(powershell, () => file(INSTALL_SCRIPTS.powershell, 'install.ps1')),
  ];
}

function languageOf(name: string): GuideLanguage {
  // The comparison narrows the string to GuideLanguage without a cast. Another name throws, and
  // because this call is the first argument of guideCatalog, that happens before product() runs.
  if (name === 'en' || name === 'zh') return name;
  throw missing(`The language ${name}`);
}
