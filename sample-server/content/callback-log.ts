/*
 * Generates a payment log by arithmetic on the line index instead of chance, so only the
 * timestamps change with `now`.
 */
import { hoursBefore } from './relative-dates';

const LINES = 2_600;
const STORM = { from: 1_400, to: 1_460 };

/** A day of callbacks, with the minute in which the bank was slow. */
export function callbackLog(now: Date): string {
  let at = hoursBefore(now, 30).getTime();
  const lines = Array.from({ length: LINES }, (_, index) => {
    const inStorm = index >= STORM.from && index < STORM.to;
    // Gaps are 0.7 to 1.6 seconds in the storm, so its 60 lines fill about a minute. Otherwise
    // they average some 33 seconds, which spreads the log over about a day.
    at += inStorm ? 700 + ((index * 131) % 900) : 9_000 + ((index * 7_919) % 48_000);
    const charge = `ch_${(0x9f31a + index * 37).toString(16)}`;
    const took = inStorm ? 8_000 + (index % 400) : 180 + ((index * 53) % 900);
    const [level, message] = inStorm
      ? ['WARN ', `gateway timeout charge=${charge} retry_in=${400 * 2 ** (index % 6)}ms`]
      : index % 211 === 0
        ? ['INFO ', `重复回调，已忽略 charge=${charge}`]
        : ['INFO ', `callback recorded charge=${charge} state=${index % 97 ? 'confirmed' : 'declined'}`];
    return `${new Date(at).toISOString()} ${level} payments-api ${message} took=${took}ms`;
  });
  return `${lines.join('\n')}\n`;
}
