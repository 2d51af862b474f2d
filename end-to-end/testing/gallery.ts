import { productSettings } from '@config/product.config';
import { findBrowser } from '@desktop-kit/browser/find-browser.js';
import { contentPolicy } from '@desktop-kit/page/content-policy';
import type { InterfaceLanguage } from '@shared/preferences';
import puppeteer, { type Page } from 'puppeteer-core';
import { preview } from 'vite';
import { pageProxy } from '../../sample-server/page-proxy';
import type { SampleServerOptions } from '../../sample-server/server-record';
import { type SampleServer, startSampleServer } from '../../sample-server/start';
import { GALLERY_FOLDER } from '../../scripts/build-folder.js';
import { watchProblems } from './page-problems';

export interface GalleryOptions {
  /** Serves the pages under the content policy of the application's window. */
  withPolicy?: boolean;
  browserArguments?: string[];
  /** Starts a sample server for the examples inside a `SampleServerProvider`. */
  server?: SampleServerOptions;
}

interface GalleryView {
  /** Shows only the example of this name. */
  example?: string;
  language?: InterfaceLanguage;
  theme?: 'light' | 'dark';
  /** Further query parameters, for the example to read. */
  query?: Record<string, string>;
}

/** The built gallery in a browser of its own. */
export interface Gallery {
  page: Page;
  /** The page's uncaught errors and console errors so far. */
  problems: string[];
  /** Present when the `server` option was given. */
  server?: SampleServer;
  /** Loads the family whose file in `gallery/families` has this name. */
  show(family: string, view?: GalleryView): Promise<void>;
  close(): Promise<void>;
}

export async function openGallery({
  withPolicy,
  browserArguments = [],
  server: serverOptions,
}: GalleryOptions = {}): Promise<Gallery> {
  const headers = withPolicy ? { 'content-security-policy': contentPolicy(productSettings({})) } : {};
  const sample =
    serverOptions && (await startSampleServer({ taskStageMs: 20, botWordMs: 2, ...serverOptions }));
  const server = await preview({
    configFile: false,
    logLevel: 'warn',
    build: { outDir: GALLERY_FOLDER },
    preview: { host: '127.0.0.1', port: 0, headers, proxy: sample && pageProxy(sample) },
  });
  const browser = await puppeteer.launch({
    executablePath: findBrowser(),
    defaultViewport: { width: 1360, height: 860 },
    args: [...(process.getuid?.() === 0 ? ['--no-sandbox'] : []), ...browserArguments],
  });
  const page = await browser.newPage();
  return {
    page,
    server: sample,
    problems: watchProblems(page),
    async show(family, { query, ...view } = {}) {
      await page.goto(
        `${server.resolvedUrls!.local[0]}?${new URLSearchParams({ family, ...view, ...query })}`,
      );
      await page.waitForSelector('.gallery-example');
    },
    async close() {
      await browser.close();
      await server.close();
      await sample?.close();
    },
  };
}
