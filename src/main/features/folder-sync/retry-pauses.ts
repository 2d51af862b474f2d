interface Failure {
  error: string;
  /** The content that failed, by its hash and by the stamp of its file. Absent for a whole folder. */
  digest?: string;
  stamp?: string;
  pauseMs: number;
  endsAt: number;
}

const FIRST_PAUSE_MS = 50_000;
const LONGEST_PAUSE_MS = 3_600_000;

/** Spaces out the automatic attempts at what keeps failing, since each may cost a whole upload. */
export class RetryPauses {
  #failures = new Map<string, Failure>();

  /** Returns the last error of content that isn't due again yet. Changed content is always due. */
  pausedBy(name: string, version: Pick<Failure, 'digest' | 'stamp'> = {}): string | undefined {
    const failure = this.#failures.get(name);
    if (!failure || performance.now() >= failure.endsAt) return undefined;
    const isSameFile = version.stamp !== undefined && version.stamp === failure.stamp;
    if (!isSameFile && version.digest !== failure.digest) return undefined;
    failure.stamp = version.stamp;
    return failure.error;
  }

  /** Doubles the pause if the same content has failed before. */
  noteFailure(name: string, error: string, version: Pick<Failure, 'digest' | 'stamp'> = {}): void {
    const last = this.#failures.get(name);
    const isRepeated = last !== undefined && last.digest === version.digest;
    const pauseMs = isRepeated ? Math.min(2 * last.pauseMs, LONGEST_PAUSE_MS) : FIRST_PAUSE_MS;
    this.#failures.set(name, { ...version, error, pauseMs, endsAt: performance.now() + pauseMs });
  }

  noteSuccess(name: string): void {
    this.#failures.delete(name);
  }
}
