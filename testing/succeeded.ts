/** Returns a result as its successful variant, and throws for a failure. */
export function succeeded<Result extends { ok: boolean }>(result: Result): Extract<Result, { ok: true }> {
  if (!result.ok) throw new Error(`Failed: ${JSON.stringify(result)}`);
  return result as Extract<Result, { ok: true }>;
}
