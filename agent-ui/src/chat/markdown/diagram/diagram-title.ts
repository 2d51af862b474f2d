/** `accTitle: …`, or the visible title of any kind of diagram. An arrow follows a node that is named "title". */
const TITLES = [
  /^[ \t]*accTitle[ \t]*:(.+)$/m,
  /^[ \t]*(?:pie[ \w]* )?title(?:[ \t]*:|[ \t])(?![ \t]*[-=<.~])(.+)$/m,
];

/** Returns the title that a mermaid diagram gives itself. */
export function diagramTitle(code: string): string | undefined {
  for (const pattern of TITLES) {
    const title = pattern.exec(code)?.[1]?.trim();
    if (title) return title.replace(/^(["'])(.*)\1$/, '$2');
  }
  return undefined;
}
