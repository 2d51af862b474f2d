import { PAGE_HOST, PAGE_ORIGIN } from '@bridge/wire';

export interface BrowserStart {
  /** The port of the page server. */
  port: number;
  /** Path of the first page. */
  path: string;
  profileFolder: string;
  /** Arguments for the window's position and size. */
  placement: string[];
  headless: boolean;
  /** Disables the sandbox, since the browser refuses to start as root otherwise. */
  asRoot: boolean;
  /** Opens the debugging port on loopback; 0 lets the browser choose one. */
  devToolsPort?: string;
}

// Puppeteer's default arguments, without the automation flag, with `NetworkTimeServiceQuerying` disabled too, and
// with foreign HTML files drawn in a process of their own.
// They disable the browser's background features.
const QUIET_BROWSER = [
  '--allow-pre-commit-input',
  '--disable-background-networking',
  '--disable-background-timer-throttling',
  '--disable-backgrounding-occluded-windows',
  '--disable-breakpad',
  '--disable-client-side-phishing-detection',
  '--disable-component-extensions-with-background-pages',
  '--disable-crash-reporter',
  '--disable-default-apps',
  '--disable-dev-shm-usage',
  '--disable-extensions',
  '--disable-hang-monitor',
  '--disable-infobars',
  '--disable-ipc-flooding-protection',
  '--disable-popup-blocking',
  '--disable-prompt-on-repost',
  '--disable-renderer-backgrounding',
  '--disable-search-engine-choice-screen',
  '--disable-sync',
  '--export-tagged-pdf',
  '--force-color-profile=srgb',
  '--generate-pdf-document-outline',
  '--metrics-recording-only',
  '--no-first-run',
  '--password-store=basic',
  '--use-mock-keychain',
  '--disable-features=Translate,AcceptCHFrame,MediaRouter,OptimizationHints,WebUIReloadButton,ProcessPerSiteUpToMainFrameThreshold,NetworkTimeServiceQuerying',
  '--enable-features=PdfOopif',
];

// At each start the browser would ask its maker's servers who is signed in and which components are new. It refuses
// to connect to this port.
const BLOCKED_ORIGIN = 'http://127.0.0.1:9';
const NO_MAKER = [`--gaia-url=${BLOCKED_ORIGIN}`, `--component-updater=url-source=${BLOCKED_ORIGIN}`];

// On Windows, Chrome and Edge restart themselves with fewer rights when an administrator's terminal starts
// them, and Edge also to leave a compatibility mode. The new process wouldn't have our pipe. Other browsers
// ignore these.
const NO_RESTART = ['--do-not-de-elevate', '--edge-skip-compat-layer-relaunch'];

export function browserArguments(start: BrowserStart): string[] {
  return [
    ...QUIET_BROWSER,
    ...NO_MAKER,
    ...NO_RESTART,
    // Otherwise a bar across the window warns of the resolver rule and the missing sandbox.
    '--test-type',
    '--remote-debugging-pipe',
    `--host-resolver-rules=MAP ${PAGE_HOST}:80 127.0.0.1:${start.port}`,
    `--user-data-dir=${start.profileFolder}`,
    ...start.placement,
    ...(start.asRoot ? ['--no-sandbox'] : []),
    ...(start.headless ? ['--headless=new', '--hide-scrollbars', '--mute-audio'] : []),
    ...(start.devToolsPort ? [`--remote-debugging-port=${start.devToolsPort}`] : []),
    `--app=${PAGE_ORIGIN}${start.path}`,
  ];
}
