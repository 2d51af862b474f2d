const MEMORY_MS = 500;

/**
 * Remembers where the list ended a moment ago. The browser scrolls on another thread, against an older
 * layout, so a reader who scrolls to the end of a streaming answer arrives where the end has just been.
 */
export class RecentEnd {
  #current: number | undefined;
  #earlier: { maxOffset: number; until: number }[] = [];

  /** Notes the current maximum scroll offset, and returns the smallest recent one. */
  note(maxOffset: number): number {
    const now = performance.now();
    this.#earlier = this.#earlier.filter(({ until }) => now - until < MEMORY_MS);
    if (this.#current !== undefined && this.#current < maxOffset)
      this.#earlier.push({ maxOffset: this.#current, until: now });
    this.#current = maxOffset;
    return Math.min(maxOffset, ...this.#earlier.map((end) => end.maxOffset));
  }

  forget(): void {
    this.#current = undefined;
    this.#earlier = [];
  }
}
