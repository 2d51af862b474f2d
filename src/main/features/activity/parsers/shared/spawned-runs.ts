/**
 * The harness runs Antigravity for its own work and stores those sessions itself, so they are hidden from
 * Antigravity's list. The patterns match JSON text, where a backslash is doubled.
 */
export const HOLLOWMERE_RULE_OR_PATH_PATTERNS: readonly RegExp[] = [
  /<RULE\[[^\]]{0,500}\.kx-hollowmere[\\/]{1,2}data[\\/]/i,
  /\.kx-hollowmere[\\/]{1,2}data[\\/]{1,2}[^\\/\s]+[\\/]{1,2}workers[\\/]/i,
  /\bhollowmere-worker-\d+\.md\b/i,
  /\bhollowmere-agy-[a-z0-9_-]{1,100}[\\/]{1,2}config-home\b/i,
  /\bhalv-workspace[\\/]{1,2}[^\\/\s]+[\\/]{1,2}tasks[\\/]{1,2}t\d+/i,
  /App Data Directory:\s*[^\n]{0,500}\.kx-hollowmere[\\/]{1,2}data[\\/]/i,
];

const HOLLOWMERE_PROMPT_PATTERNS: readonly RegExp[] = [
  /^---\s*daemon Quorindale context:\s*epoch=\d+/i,
  /^\[task t\d+\]\s/i,
  /^\[chat=[^\]\s]+\s+source=[a-z0-9_-]+\s+(?:chat_type|message_id|event)=/i,
  /^\[daemon (?:preferences|recall)\s+(?:message_id|msg|event)=/i,
];

// A cheap pre-check: every pattern contains one of these words, and most transcripts have neither.
const HARNESS_WORDS = /hollowmere|halv-workspace/i;

export function isHollowmereManagedAntigravityTranscript(rawText: string, firstUserPrompt = ''): boolean {
  const prompt = firstUserPrompt.trim();
  return (
    HOLLOWMERE_PROMPT_PATTERNS.some((pattern) => pattern.test(prompt)) ||
    (HARNESS_WORDS.test(rawText) && HOLLOWMERE_RULE_OR_PATH_PATTERNS.some((pattern) => pattern.test(rawText)))
  );
}
