import { raceWithTimeout } from '@main/shared/race-with-timeout';
import type { RemoteMachine } from '@shared/machines';
import type { LocalConfigDetection } from './cli-config';

const REMOTE_CONFIG_CACHE_TTL_MS = 10_000;
// A slow machine must not block the interface. A late configuration is included in the next result.
const LONGEST_HOLD_MS = 1500;

/** Reads the active remote machine's command-line configuration over SSH, and caches it. */
export class RemoteConfigLookup {
  #found: { machineId: string; checkedAt: number; result: LocalConfigDetection | null } | null = null;
  #running: { machineId: string; result: Promise<LocalConfigDetection | null> } | null = null;

  constructor(private readonly detect: (machine: RemoteMachine) => Promise<LocalConfigDetection | null>) {}

  /** Returns the cached configuration, waiting only briefly for a fresh one. */
  async peek(machine: RemoteMachine): Promise<LocalConfigDetection | null> {
    let latest = this.#found?.machineId === machine.id ? this.#found.result : null;
    const answered = this.read(machine).then((result) => {
      latest = result;
    });
    await raceWithTimeout(answered, LONGEST_HOLD_MS);
    return latest;
  }

  /** Returns the cached configuration, or else a fresh one, however long it takes. */
  async read(machine: RemoteMachine): Promise<LocalConfigDetection | null> {
    const known = this.#found?.machineId === machine.id ? this.#found : null;
    if (known && performance.now() - known.checkedAt < REMOTE_CONFIG_CACHE_TTL_MS) return known.result;
    return this.#running?.machineId === machine.id ? this.#running.result : this.refresh(machine);
  }

  /** Reads the configuration again. */
  async refresh(machine: RemoteMachine): Promise<LocalConfigDetection | null> {
    const running = { machineId: machine.id, result: this.detect(machine) };
    this.#running = running;
    try {
      const result = await running.result;
      if (this.#running === running) {
        this.#found = { machineId: machine.id, checkedAt: performance.now(), result };
      }
      return result;
    } finally {
      if (this.#running === running) this.#running = null;
    }
  }
}
