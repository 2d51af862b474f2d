/**
 * The architecture as a table: each folder with the folders that it may import. A file belongs to the
 * longest entry that contains it. An entry that ends in `/*` covers only the files directly in that folder,
 * so a new subfolder there needs an entry of its own.
 */

const BASE = ['src/shared', 'ui-base'];
const MAIN_PROCESS = ['src/shared', 'desktop-kit', 'config'];
const INTERFACE = [...BASE, 'config', 'browser-monitoring', 'agent-ui', 'workspace-ui'];
const WORKSPACE = [
  'i18n',
  'icons',
  'client',
  'analytics',
  'monitoring',
  'context',
  'server',
  'tasks',
  'compile',
  'notices',
];
const BELOW_COMPONENTS = [...BASE, 'agent-ui', ...WORKSPACE.map((folder) => `workspace-ui/src/${folder}`)];
const BELOW_MODULES = [...BELOW_COMPONENTS, 'workspace-ui/src/components'];
const RENDERER = [
  'platform',
  'language',
  'theme',
  'agent-model',
  'connections',
  'state',
  'components',
  'shell',
];

/** Builds the entries of a package whose folders form a stack: each may import the ones listed before it. */
function stack(/** @type {string} */ root, /** @type {string[]} */ below, /** @type {string[]} */ folders) {
  const paths = folders.map((folder) => `${root}/${folder}`);
  return Object.fromEntries(paths.map((path, index) => [path, [...below, ...paths.slice(0, index)]]));
}

/** Builds the entries of the pages. None may import another one; the files beside them load all. */
function pages(/** @type {string[]} */ names) {
  const below = [...INTERFACE, ...RENDERER.map((folder) => `renderer/${folder}`)];
  const paths = names.map((name) => `renderer/pages/${name}`);
  return Object.fromEntries([
    ...paths.map((path) => [path, [...below, 'renderer/pages/*']]),
    ['renderer/pages/*', [...below, ...paths]],
  ]);
}

/** @type {Record<string, string[]>} */
export const LAYERS = {
  'src/shared': [],

  // The main process
  bridge: ['src/shared'],
  'desktop-kit': ['src/shared', 'bridge'],
  config: ['src/shared', 'desktop-kit'],
  ...stack('src/main', MAIN_PROCESS, ['shared', 'features', '*']),
  ...stack(
    'src/main/features',
    [...MAIN_PROCESS, 'src/main/shared'],
    [
      'app-lifecycle',
      'clipboard',
      'system-status',
      'preferences',
      'remote-machine',
      'credentials',
      'workbench-auth',
      'folder-sync',
      'activity',
      'agent-access',
      'memory-hub',
      'skills-hub',
    ],
  ),

  // The interface
  'ui-base': ['src/shared'],
  'browser-monitoring': [],
  'agent-ui': BASE,
  ...stack(
    'workspace-ui/src',
    [...BASE, 'agent-ui'],
    [...WORKSPACE, 'components', 'modules', 'provider', 'testing'],
  ),
  ...stack('workspace-ui/src/modules/console', BELOW_MODULES, [
    'texts',
    'grammar',
    'files',
    'catalogue',
    'dispatch',
    'compile-wizard',
    'options',
    'store',
    'conversation',
    'frame',
    '*',
  ]),
  ...stack('workspace-ui/src/modules/file-browser', BELOW_MODULES, [
    'texts',
    'model',
    'permissions',
    'wiki-metadata',
    'reading',
    'media',
    'editing',
    'content',
    'dashboards',
    'compile-config',
    'history',
    'actions',
    'state',
    'preview',
    'search',
    'shell',
    '*',
  ]),
  ...stack(
    'workspace-ui/src/components/file-preview',
    [
      ...BELOW_COMPONENTS,
      'workspace-ui/src/components/dialog',
      'workspace-ui/src/components/error-boundary',
      'workspace-ui/src/components/error-content',
      'workspace-ui/src/components/fields',
      'workspace-ui/src/components/path-copy',
      'workspace-ui/src/components/tab-strip',
      'workspace-ui/src/components/wiki-dashboard',
    ],
    [
      'model',
      'states',
      'editor',
      'editing',
      'tabs',
      'actions',
      'header',
      'media',
      'adapters',
      'json',
      'markdown',
      'viewer-host',
      'content',
      '*',
    ],
  ),
  ...stack('renderer', INTERFACE, [...RENDERER, 'pages', '*', 'testing']),
  ...pages(['workspace', 'activity', 'agents', 'settings', 'onboarding']),

  // Development only
  'sample-server': ['src/shared', 'config', 'workspace-ui/src/components/agent-connect/guides'],
  gallery: ['*', ...BASE, 'agent-ui', 'workspace-ui', 'renderer', 'sample-server'],
  scripts: ['src/shared', 'desktop-kit', 'config', 'src/main', 'sample-server'],
  'end-to-end': ['src/shared', 'desktop-kit', 'config', 'scripts', 'src/main'],
  bench: [
    ...BASE,
    'desktop-kit',
    'config',
    'src/main',
    'end-to-end',
    'scripts',
    'sample-server',
    'agent-ui',
    'workspace-ui',
  ],
  testing: ['src/shared'],
  '*': ['scripts'],
};

/** Folders that tests and `testing/` folders may import beside their own package and their layer's list. */
export const OPEN_TO_TESTS = ['testing', 'sample-server'];
