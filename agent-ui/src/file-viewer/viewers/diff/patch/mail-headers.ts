/*
 * Reads the header block of one mail in a patch series for its title and for whether its body is
 * encoded. Folded headers are joined before the patterns run, and encoded words in the subject are
 * decoded last.
 */
import type { PatchSourceLine } from './diff-document';

export interface MailHeaders {
  /**
   * Excludes the blank line after the headers; without a blank line, the whole mail counts as
   * headers.
   */
  lineCount: number;
  subject?: string;
  isEncoded: boolean;
}

const ENCODED_BODY = /Content-Type:\s*multipart\/|Content-Transfer-Encoding:\s*(base64|quoted-printable)/i;
const ENCODED_WORD = /=\?([^?]+)\?([bq])\?([^?]*)\?=/gi;

export function readMailHeaders(mail: PatchSourceLine[]): MailHeaders {
  const blank = mail.findIndex(({ text }) => text === '' || text === '\r');
  const lineCount = blank < 0 ? mail.length : blank;
  const unfolded = mail
    .slice(0, lineCount)
    .map(({ text }) => text)
    .join('\n')
    .replace(/\r?\n[ \t]+/g, ' ');
  const subject = /^Subject:(.*)/im.exec(unfolded)?.[1]?.trim();
  return {
    lineCount,
    subject: subject ? decodeEncodedWords(subject) : undefined,
    isEncoded: ENCODED_BODY.test(unfolded),
  };
}

function decodeEncodedWords(text: string): string {
  return text.replace(ENCODED_WORD, (word, charset: string, encoding: string, encoded: string) => {
    try {
      // Both branches give a string with one character per byte, which the charset then decodes:
      // `a_=C3=A9` becomes `a é` in UTF-8.
      const binary = encoding.toLowerCase() === 'b' ? atob(encoded) : unquote(encoded);
      return new TextDecoder(charset).decode(Uint8Array.from(binary, (byte) => byte.charCodeAt(0)));
    } catch {
      // An unknown charset or malformed base64 throws, and the word stays as it was written.
      return word;
    }
  });
}

function unquote(text: string): string {
  // Underscores go first, so that an escaped one, `=5F`, survives as an underscore.
  return text
    .replaceAll('_', ' ')
    .replace(/=([0-9a-f]{2})/gi, (_, hex: string) => String.fromCharCode(Number.parseInt(hex, 16)));
}
