/** What an operation answers; without a message the caller has its own words. */
export interface ActionResult {
  ok: boolean;
  message?: string;
}

/** How an action ended, in words for its user. */
export interface ActionOutcome {
  ok: boolean;
  text: string;
}

/**
 * Waits for an action. One that never got an answer ends like a refused one, so that no click is
 * followed by nothing. `failureText` stands in where a failure has no words of its own.
 */
export async function outcomeOf(action: Promise<ActionResult>, failureText = ''): Promise<ActionOutcome> {
  try {
    const { ok, message } = await action;
    return { ok, text: message || (ok ? '' : failureText) };
  } catch (error) {
    return { ok: false, text: failureText || (error as Error).message };
  }
}

/** For an action whose success shows by itself: only its failure has an outcome. */
export async function failureOf(action: Promise<unknown>): Promise<ActionOutcome | undefined> {
  try {
    await action;
  } catch (error) {
    return { ok: false, text: (error as Error).message };
  }
}
