/** Decodes a percent-encoded URI segment. A lone "%" is left as it is. */
export function decodePart(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
