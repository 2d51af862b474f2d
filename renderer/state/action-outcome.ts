/** An operation's result. Without a message, the caller supplies its own. */
export interface ActionResult {
  ok: boolean;
  message?: string;
  /** The user stayed with unsaved text. Nothing has changed, and nothing is to be reported. */
  stayed?: true;
}

export const STAYED = { ok: false, stayed: true } as const satisfies ActionResult;

/** An action's outcome, with a message for the user. */
export interface ActionOutcome {
  ok: boolean;
  text: string;
  stayed?: true;
}

/**
 * Awaits an action and converts a rejection into a failed outcome, so that every click gets feedback.
 * `failureText` is used for a failure without a message.
 */
export async function outcomeOf(action: Promise<ActionResult>, failureText = ''): Promise<ActionOutcome> {
  try {
    const { ok, message, stayed } = await action;
    return { ok, text: message || (ok ? '' : failureText), stayed };
  } catch (error) {
    return { ok: false, text: failureText || (error as Error).message };
  }
}

/** Returns an outcome only on failure, for an action whose success is visible anyway. */
export async function failureOf(action: Promise<unknown>): Promise<ActionOutcome | undefined> {
  try {
    await action;
  } catch (error) {
    return { ok: false, text: (error as Error).message };
  }
}
