import type { AppController } from './app-controller';
import { type BootMetrics, setBootMetrics } from './boot-metrics';

const SPLASH_LIMIT_MS = 2000;
const ACCOUNT_SEARCH_INTERVAL_MS = 30_000;

/** From the splash to the shell, and then on to everything that the pages show. */
export async function bootApplication(app: AppController, isOpen: () => boolean): Promise<void> {
  const metrics: BootMetrics = {};
  setBootMetrics(metrics);
  const begun = performance.now();
  const measure = (name: keyof BootMetrics) => () => {
    metrics[name] = Math.round(performance.now() - begun);
  };

  const snapshot = app.read('snapshot').then(measure('snapshotMs'));
  snapshot.catch(() => {}).then(() => app.patch({ connecting: false }));
  await loadBootstrapState(app, snapshot);
  if (!isOpen()) return;
  measure('criticalBootMs')();
  app.patch({ booting: false, showOnboarding: !app.getSnapshot().preferences.onboardingCompleted });

  const isAccountKnown = !app.getSnapshot().connecting;
  const account = snapshot.then(async () => {
    // Asking the server has shown whether the account's session still holds.
    if (hasAccount(app)) await app.read('credentialsState');
  });
  account.then(() => findAccount(app, isAccountKnown, isOpen)).catch(() => {});
  await Promise.allSettled([
    account,
    app.hub.refreshAgents().then(measure('agentsMs')),
    app.hub.refreshMemories().then(measure('memoriesMs')),
    app.hub.refreshSkills().then(measure('skillsMs')),
    app.activity.refreshActivity().then(measure('activityMs')),
    app.read('folderSyncState'),
  ]);
  measure('backgroundAllDoneMs')();
}

/**
 * Resolves when the splash may go. The preferences are needed; the rest may wait for a server or for another
 * machine: it has two seconds more, and is stored when it comes.
 */
async function loadBootstrapState(app: AppController, snapshot: Promise<void>): Promise<void> {
  const rest = Promise.allSettled([
    app.read('updaterState'),
    app.read('machinesState'),
    // Only an account has to ask its server first.
    app.read('credentialsState').then(() => (hasAccount(app) ? undefined : snapshot)),
  ]);
  await app.read('preferences').catch(() => {});
  await Promise.race([rest, wait(SPLASH_LIMIT_MS)]);
}

/** A silent service says nothing against an account. Lists that were read without it are read again. */
async function findAccount(app: AppController, isKnown: boolean, isOpen: () => boolean): Promise<void> {
  let isFound = isKnown;
  while (isOutOfReach(app)) {
    isFound = false;
    await wait(ACCOUNT_SEARCH_INTERVAL_MS);
    if (!isOpen()) return;
    await app.readConnection();
  }
  if (!isFound && hasAccount(app) && app.getSnapshot().snapshot.connected) await app.refreshMarks();
}

function isOutOfReach(app: AppController): boolean {
  const { credentialsState, snapshot } = app.getSnapshot();
  const { activeMode, activeProfileId, profiles } = credentialsState;
  const profile = profiles.find(({ id }) => id === activeProfileId);
  return activeMode === 'email' && !snapshot.connected && profile !== undefined && !profile.sessionExpired;
}

const hasAccount = (app: AppController) => app.getSnapshot().credentialsState.activeMode === 'email';

const wait = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms));
