import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { DesktopPreferences } from '@shared/preferences';
import { type SampleHomeOptions, writeSampleHome } from '../../sample-server/home/sample-home';
import type { SampleServerOptions } from '../../sample-server/server-record';
import { type SampleServer, startSampleServer } from '../../sample-server/start';
import { ServerControl } from '../../sample-server/testing/server-control';
import { TestClient } from '../../sample-server/testing/test-client';
import { type Application, type StartOptions, startApplication } from './application';
import { watchProblems } from './page-problems';

export interface WorkspaceOptions extends StartOptions {
  server?: SampleServerOptions;
  preferences?: Partial<DesktopPreferences>;
  /** Fills the home folder with agents' logs. If omitted, the folder is empty. */
  sampleHome?: SampleHomeOptions;
}

/** The application on its workspace page, connected to a sample server of its own. */
export interface Workspace extends Application {
  server: SampleServer;
  control: ServerControl;
  /** A second client of the same server, to prepare and inspect its state. */
  api: TestClient;
  /** The page's uncaught errors and console errors so far. */
  problems: string[];
  /** Ends the application and the server, and removes their files. */
  close(): Promise<void>;
}

export async function openWorkspace(options: WorkspaceOptions = {}): Promise<Workspace> {
  const folder = await mkdtemp(join(tmpdir(), 'quorindale-'));
  const server = await startSampleServer({ taskStageMs: 20, botWordMs: 2, ...options.server });
  let application: Application | undefined;
  const close = async () => {
    await application?.stop();
    await server.close();
    await rm(folder, { recursive: true, force: true, maxRetries: 5 });
  };
  try {
    if (options.sampleHome) await writeSampleHome(join(folder, 'home'), options.sampleHome);
    const settings = { ...server.productSettings, monitoringId: '', ...options.settings };
    application = await startApplication(folder, { ...options, settings });
    const { call, page } = application;
    await call('credentials.save-and-connect', { baseUrl: server.services.api, apiKey: server.apiKey });
    await call('preferences.update', {
      onboardingCompleted: true,
      language: 'zh-CN',
      ...options.preferences,
    });
    const problems = watchProblems(page);
    await page.reload();
    await page.waitForSelector('.kx-file-browser');
    const api = new TestClient(server, server.apiKey);
    return { ...application, server, control: new ServerControl(server), api, problems, close };
  } catch (error) {
    await close();
    throw error;
  }
}
