import { wait } from '@shared/wait';
import type { AppController } from './app-controller';
import { type BootMetrics, setBootMetrics } from './boot-metrics';

const SPLASH_LIMIT_MS = 2000;
const ACCOUNT_SEARCH_INTERVAL_MS = 30_000;

/** Runs start-up: replaces the splash with the shell, then loads the pages' data. */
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
    // The request has revealed whether the account's session is still valid, so reload its state.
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
 * Resolves when the splash can be hidden. The preferences are required. The rest may depend on a server or
 * another machine, so it gets two more seconds and is stored whenever it arrives.
 */
async function loadBootstrapState(app: AppController, snapshot: Promise<void>): Promise<void> {
  const rest = Promise.allSettled([
    app.read('updaterState'),
    app.read('machinesState'),
    // Only an account's snapshot needs a server request, so don't wait for that one.
    app.read('credentialsState').then(() => (hasAccount(app) ? undefined : snapshot)),
  ]);
  await app.read('preferences').catch(() => {});
  await Promise.race([rest, wait(SPLASH_LIMIT_MS)]);
}

/**
 * An unreachable service doesn't mean that the account is signed out. Lists loaded without the account are
 * reloaded.
 */
async function findAccount(app: AppController, isKnown: boolean, isOpen: () => boolean): Promise<void> {
  let isFound = isKnown;
  while (isOutOfReach(app)) {
    isFound = false;
    await wait(ACCOUNT_SEARCH_INTERVAL_MS);
    if (!isOpen()) return;
    await app.readConnection();
  }
  if (!isFound && hasAccount(app) && app.getSnapshot().snapshot.connected) await app.refreshConnected();
}

function isOutOfReach(app: AppController): boolean {
  const { credentialsState, snapshot } = app.getSnapshot();
  const { activeMode, activeProfileId, profiles } = credentialsState;
  const profile = profiles.find(({ id }) => id === activeProfileId);
  return activeMode === 'email' && !snapshot.connected && profile !== undefined && !profile.sessionExpired;
}

const hasAccount = (app: AppController) => app.getSnapshot().credentialsState.activeMode === 'email';
