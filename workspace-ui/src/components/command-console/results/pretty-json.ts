import { parseJsonBody } from '@workspace-ui/client/response-body';

export const isJsonText = (text: string): boolean =>
  /^\s*[{[]/.test(text) && parseJsonBody(text) !== undefined;

// A string, an empty object or array, or one structural character; or else a number or literal.
const TOKEN = /"[^"\\]*(?:\\.[^"\\]*)*"|\{\s*\}|\[\s*\]|[{}[\],:]|[^\s"{}[\],:]+/g;

/** Indents a JSON object or array token by token, so that numbers and key order stay exactly as written. */
export function prettyJson(text: string): string {
  if (!isJsonText(text)) return text;
  let level = 0;
  const newLine = (change: number) => {
    level += change;
    return `\n${'  '.repeat(level)}`;
  };
  const layOut = (token: string) => {
    if (token === '{' || token === '[') return token + newLine(1);
    if (token === '}' || token === ']') return newLine(-1) + token;
    if (token === ',') return token + newLine(0);
    if (token === ':') return ': ';
    return token.startsWith('"') ? token : token.replace(/\s/g, '');
  };
  return (text.match(TOKEN) ?? []).map(layOut).join('');
}
