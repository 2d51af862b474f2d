/*
 * Starts a server for each service and one for control, all around a single state, and returns
 * their addresses with the sample credentials. The state is opened before the servers and closed
 * after them. A call to a service opened through `open` passes the recorder, then the faults, and
 * only then its routes. The product settings are derived from the addresses, so they can't be
 * built until the services are open.
 */
import { PRODUCT_SETTINGS } from '@config/product.config';
import type { ProductSettings } from '@shared/product-settings';
import { controlRoutes } from './control/control-routes';
import { Faults } from './control/faults';
import { Recorder } from './control/recorder';
import { startPageRoute } from './control/start-page';
import { refused } from './http/answer';
import type { Area, Route } from './http/route';
import { type Front, type Origin, serve } from './http/serve';
import { openPersistentState } from './persistent-state';
import { documentationRoutes, installScriptRoutes } from './routes/documentation';
import { monitoringRoutes } from './routes/monitoring';
import { releaseFileRoutes, updateRoutes } from './routes/releases';
import { apiAreas } from './routes/rest-api';
import type { SampleServerOptions, SampleServerRecord, ServiceName } from './server-record';
import { DICTATION_PATH, serveSpeech, VOICE_PATH } from './speech/serve-speech';

export interface SampleServer extends SampleServerRecord {
  close(): Promise<void>;
}

const DUE_CHECK_MS = 30_000;

export async function startSampleServer(options: SampleServerOptions = {}): Promise<SampleServer> {
  const { ports = {}, taskStageMs = 400, botWordMs = 30, botAnswer } = options;
  const persistent = await openPersistentState(options, { stageMs: taskStageMs, outcome: 'completed' });
  const { state } = persistent;
  const faults = new Faults();
  const recorder = new Recorder();

  // Recording comes before the fault handling, so a call is recorded whatever the faults do with
  // it. The speech and control servers are opened without a front, so this covers neither of them.
  const front = (service: ServiceName): Front => {
    const withFaults = faults.front(service);
    return (call, goOn) => {
      recorder.arrived(service, call);
      // Any method but GET counts as a change, even if the route then refuses the call. The notice
      // is given before the route runs, so the new data isn't in the state yet at this point.
      if (call.method !== 'GET') persistent.changed();
      return withFaults(call, goOn);
    };
  };
  const site = (routes: Route[]): Area[] => [{ prefix: '', routes, refuse: refused }];
  const open = (service: ServiceName, areas: Area[]) => serve(areas, ports[service], front(service));

  const web = await open('web', site(installScriptRoutes('/install', '/install.ps1')));
  // The settings are passed as a function because `record` is initialised further down, and
  // reading it here would throw. The sample addresses are spread last, so they replace the
  // product's own.
  const documentation = site(
    documentationRoutes(() => ({ ...PRODUCT_SETTINGS, ...record().productSettings })),
  );
  const bucketScripts = installScriptRoutes(
    '/memory-plugin-shared/install.sh',
    '/memory-plugin-shared/install.ps1',
  );
  const origins: Record<ServiceName, Origin> = {
    api: await open('api', apiAreas(state, { wordMs: botWordMs, answer: botAnswer })),
    documentation: await open('documentation', documentation),
    documentationMirror: await open('documentationMirror', documentation),
    web,
    releases: await open('releases', site([...bucketScripts, ...releaseFileRoutes()])),
    updates: await open('updates', site(updateRoutes())),
    monitoring: await open('monitoring', site(monitoringRoutes())),
    speech: await serveSpeech(ports.speech),
  };
  const services = Object.fromEntries(
    Object.entries(origins).map(([name, { address }]) => [name, address]),
  ) as Record<ServiceName, string>;

  // Reads the accounts anew on each call, so the control page can show the current key and
  // password. The object that `startSampleServer` returns holds the values from the time of the
  // start.
  const record = (): Omit<SampleServerRecord, 'control'> => ({
    services,
    apiKey: state.accounts.data.users[0]!.apiKey,
    email: state.accounts.data.email,
    password: state.accounts.data.password,
    productSettings: settingsFor(services),
  });
  const control = await serve(
    site([startPageRoute(record, recorder), ...controlRoutes(state, faults, recorder)]),
    ports.control,
  );
  // A scheduled run can start up to 30 seconds after its slot. The timer also keeps the process
  // alive until `close` clears it.
  const due = setInterval(() => state.runDue(), DUE_CHECK_MS);

  return {
    ...record(),
    control: control.address,
    // The order matters: the timer stops first, so that it starts no more runs, and the state is
    // closed only once every server has closed.
    close: async () => {
      clearInterval(due);
      await Promise.all([control, ...Object.values(origins)].map((origin) => origin.close()));
      await persistent.close();
    },
  };
}

/**
 * Covers only the settings that depend on a service address; others keep their product value when
 * this is spread over `PRODUCT_SETTINGS`. The addresses must not end in a slash, because paths are
 * appended to them directly.
 */
function settingsFor(services: Record<ServiceName, string>): Partial<ProductSettings> {
  return {
    hostedOrigin: services.api,
    websiteUrl: `${services.web}/`,
    documentationUrl: `${services.documentation}/`,
    documentationOrigins: [services.documentation, services.documentationMirror],
    productWebOrigin: services.web,
    releaseBucketUrl: services.releases,
    releaseFilesUrl: `${services.releases}/desktop`,
    updateCheckOrigin: services.updates,
    monitoringId: 'sample',
    monitoringOrigin: services.monitoring,
    dictationUrl: services.speech + DICTATION_PATH,
    realtimeVoiceUrl: services.speech + VOICE_PATH,
  };
}
