const PAUSE_MS = 500;

/** Creates a matcher that finds the option beginning with the typed characters. */
export function createTypeAhead(now = Date.now) {
  let typed = '';
  let last = 0;
  /** Returns the index of the option to go to, or -1. */
  return (character: string, options: readonly string[], current: number): number => {
    const time = now();
    typed = time - last < PAUSE_MS ? typed + character : character;
    last = time;
    // The same letter again steps through the options that begin with it.
    const isRepeated = [...typed].every((letter) => letter === typed[0]);
    const search = (isRepeated ? character : typed).toLowerCase();
    const order = options.map((_, i) => (current + 1 + i) % options.length);
    return order.find((i) => options[i]?.trim().toLowerCase().startsWith(search)) ?? -1;
  };
}
