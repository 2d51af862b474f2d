/*
 * Turns durations, output, commands, paths, URLs and JSON values into short display text. Nothing
 * here keeps state, and awkward input has a fallback: a URL that can't be parsed comes back as
 * given, and a value that `JSON.stringify` rejects goes through `String`.
 */
import { uriBaseName } from '@shared/slash-paths';

const MAX_COMMAND_LENGTH = 56;

export function formatActivityDuration(milliseconds: number): string {
  // Rounds before splitting into minutes, so 59500 ms becomes 60 seconds and reads "1m 0s", not
  // "60s". Below 500 ms the rounded value is 0, and the milliseconds are shown instead.
  const seconds = Math.max(Math.round(milliseconds / 1000), 0);
  if (seconds >= 60) return `${Math.floor(seconds / 60)}m ${seconds % 60}s`;
  return seconds > 0 ? `${seconds}s` : `${milliseconds}ms`;
}

export function cutOutputLines(
  output: string | undefined,
  maxLines: number,
): { preview: string; omittedLineCount: number } {
  const lines = output ? output.split(/\r?\n/) : [];
  if (lines.length <= maxLines) return { preview: output ?? '', omittedLineCount: 0 };
  // A cut preview is joined with plain line feeds, even where the output had CRLF.
  return { preview: lines.slice(0, maxLines).join('\n'), omittedLineCount: lines.length - maxLines };
}

export function shortenCommand(command: string): string {
  const line = command.replace(/\s+/g, ' ').trim() || 'command';
  // The dots count towards the limit: 57 characters become 53 plus "...".
  return line.length <= MAX_COMMAND_LENGTH ? line : `${line.slice(0, MAX_COMMAND_LENGTH - 3)}...`;
}

export function pathBaseName(path: string): string {
  return uriBaseName(path) || path;
}

export function urlHostName(url: string): string {
  return URL.canParse(url) ? new URL(url).hostname : url;
}

export function formatJsonBlock(value: unknown): string {
  try {
    return JSON.stringify(value, null, 2) ?? String(value);
  } catch {
    return String(value);
  }
}

/** Returns plain text at the even indexes, and the code between backticks at the odd ones. */
export function splitInlineCode(text: string): string[] {
  return text.split(/`([^`]+)`/);
}
