import { monitorOptions } from '../config/browser-config';
import type { Client, Integration } from '../core/client-types';
import type { ReportedEvent } from '../core/events';
import {
  ACTIVATED,
  allOf,
  DOM_LOADED,
  HIDDEN,
  LONG_TASK,
  RESOURCE_TIMING,
  UNLOAD,
} from '../subjects/page-subjects';
import { listen } from '../subjects/subject-plugin';
import { type AttributedError, attributeError } from './attributed-error';
import { blankScreenScore, serializeDomForReport } from './element-tree';

export interface BlankScreenOptions {
  /** With false, only `detectBlankScreen` and leaving the page start a check. */
  autoDetect: boolean;
  /** The document's body by default. */
  rootSelector?: string;
  /** The page is blank while its score is below this. */
  threshold: number;
  /** How long a young page must stay blank and quiet, in milliseconds. */
  initDetTime: number;
  /** The same for a page that has had time to load. */
  runDetTime: number;
}

type BlankScreenPayload = {
  timestamp: number;
  score: number;
  error?: AttributedError;
  serialized_dom: string;
};

export const BLANK_SCREEN_INTEGRATION_NAME = 'blankScreen';

const DEFAULTS: BlankScreenOptions = {
  autoDetect: true,
  threshold: 1.5,
  initDetTime: 8000,
  runDetTime: 4000,
};
const SETTLE_MS = 1000;
const YOUNG_PAGE_MS = 10_000;
/** These events don't show that the page is still working. */
const PASSIVE_EVENTS = ['performance', 'performance_longtask', 'performance_timing', 'custom'];

/** Reports, at most once, a page that stays blank. With false the options come from the configuration. */
export function blankScreenPlugin(given: Partial<BlankScreenOptions> | boolean | null = {}): Integration {
  return {
    name: BLANK_SCREEN_INTEGRATION_NAME,
    setup: (client) =>
      client.on('init', () => {
        const options = given
          ? { ...DEFAULTS, ...(given === true ? {} : given) }
          : monitorOptions(client.config()!, BLANK_SCREEN_INTEGRATION_NAME, DEFAULTS);
        if (options) new BlankScreenWatch(client, options).start();
      }),
  };
}

class BlankScreenWatch {
  readonly #client: Client;
  readonly #options: BlankScreenOptions;
  readonly #teardowns: (() => void)[] = [];
  #timer?: ReturnType<typeof setTimeout>;
  #frame = 0;
  #error?: AttributedError;
  #hadActivity = false;
  #isHidden = false;
  #isStopped = false;

  constructor(client: Client, options: BlankScreenOptions) {
    this.#client = client;
    this.#options = options;
  }

  start(): void {
    const client = this.#client;
    client.on('report', this.#noteEvent);
    this.#teardowns.push(
      () => client.off('report', this.#noteEvent),
      listen(client, UNLOAD, () => this.#error && this.#send()),
    );
    client.destroyAgent.set(BLANK_SCREEN_INTEGRATION_NAME, 'blank_screen', [this.#stop]);
    client.provide('detectBlankScreen', this.#arm);
    if (!this.#options.autoDetect) return;
    const whenLoaded = () => this.#teardowns.push(listen(client, DOM_LOADED, () => this.#watchPage()));
    this.#teardowns.push(listen(client, ACTIVATED, whenLoaded));
  }

  #watchPage(): void {
    const observer = new MutationObserver(this.#arm);
    observer.observe(document.body, { childList: true, subtree: true });
    this.#teardowns.push(
      () => observer.disconnect(),
      listen(this.#client, LONG_TASK, this.#arm),
      listen(this.#client, RESOURCE_TIMING, this.#arm),
      // Also called at once, with the current state.
      listen(this.#client, HIDDEN, (isHidden) => {
        this.#isHidden = isHidden;
        this.#arm();
      }),
    );
  }

  readonly #noteEvent = (event: ReportedEvent) => {
    if (!PASSIVE_EVENTS.includes(event.ev_type)) {
      this.#hadActivity = true;
      this.#error = attributeError(this.#error, event);
    }
    return event;
  };

  /** Starts over: checks once the page has been still for a moment. */
  readonly #arm = () => {
    clearTimeout(this.#timer);
    cancelAnimationFrame(this.#frame);
    if (this.#isStopped || this.#isHidden) return;
    this.#timer = setTimeout(() => {
      this.#frame = requestAnimationFrame(() => this.#blankRoot() && this.#waitForQuiet());
    }, SETTLE_MS);
  };

  #waitForQuiet(): void {
    const { initDetTime, runDetTime } = this.#options;
    this.#hadActivity = false;
    const confirm = () => (this.#hadActivity ? this.#arm() : this.#send());
    this.#timer = setTimeout(confirm, performance.now() > YOUNG_PAGE_MS ? runDetTime : initDetTime);
  }

  #blankRoot(): { root: Element; score: number } | undefined {
    const { rootSelector, threshold } = this.#options;
    const root = rootSelector ? document.querySelector(rootSelector) : document.body;
    if (!root) return undefined;
    const score = blankScreenScore(root, 0, 0, threshold);
    return score < threshold ? { root, score } : undefined;
  }

  #send(): void {
    const blank = this.#blankRoot();
    if (!blank) return;
    this.#stop();
    const timestamp = Date.now();
    const payload: BlankScreenPayload = {
      timestamp,
      score: blank.score,
      error: this.#error,
      serialized_dom: serializeDomForReport(blank.root),
    };
    this.#client.report({ ev_type: 'blank_screen', payload, overrides: { timestamp } });
  }

  readonly #stop = () => {
    this.#isStopped = true;
    this.#arm();
    allOf(this.#teardowns.splice(0))();
  };
}
