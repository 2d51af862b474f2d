import { raceWithTimeout } from '@main/shared/race-with-timeout';
import type { RemoteMachine } from '@shared/machines';
import type { LocalConfigDetection } from './cli-config';

const REMOTE_CONFIG_CACHE_TTL_MS = 10_000;
// A slow machine must not hold up what the interface shows: the next answer has its configuration.
const LONGEST_HOLD_MS = 1500;

/** The command-line configuration of the active remote machine, read over SSH now and then. */
export class RemoteConfigLookup {
  #found: { machineId: string; checkedAt: number; result: LocalConfigDetection | null } | null = null;
  #running: { machineId: string; result: Promise<LocalConfigDetection | null> } | null = null;

  constructor(private readonly detect: (machine: RemoteMachine) => Promise<LocalConfigDetection | null>) {}

  /** What is known by now, without a long wait. */
  async peek(machine: RemoteMachine): Promise<LocalConfigDetection | null> {
    const known = this.#found?.machineId === machine.id ? this.#found : null;
    if (known && Date.now() - known.checkedAt < REMOTE_CONFIG_CACHE_TTL_MS) return known.result;

    const running = this.#running?.machineId === machine.id ? this.#running.result : this.refresh(machine);
    let latest = known?.result ?? null;
    const answered = running.then((result) => {
      latest = result;
    });
    await raceWithTimeout(answered, LONGEST_HOLD_MS);
    return latest;
  }

  /** Reads the configuration anew, however long it takes. */
  async refresh(machine: RemoteMachine): Promise<LocalConfigDetection | null> {
    const running = { machineId: machine.id, result: this.detect(machine) };
    this.#running = running;
    try {
      const result = await running.result;
      if (this.#running === running) {
        this.#found = { machineId: machine.id, checkedAt: Date.now(), result };
      }
      return result;
    } finally {
      if (this.#running === running) this.#running = null;
    }
  }
}
