export interface CommandWordsProps {
  text: string;
  name?: string;
  /** The text only leads up to a name, like `kx session`. */
  namespaceOnly?: boolean;
}

/** Shows command words as a prefix such as `kx` and the command's own name. */
export function CommandWords({ text, name, namespaceOnly }: CommandWordsProps) {
  const split = namespaceOnly ? text.length : nameStart(text, name);
  return (
    <>
      {split > 0 && <span className="kx-command-console__command-prefix">{text.slice(0, split)}</span>}
      {split < text.length && <span className="kx-command-console__command-name">{text.slice(split)}</span>}
    </>
  );
}

function nameStart(text: string, name?: string): number {
  if (name && text.toLowerCase().endsWith(name.toLowerCase())) {
    const start = text.length - name.length;
    if (start === 0 || /\s/.test(text.charAt(start - 1))) return start;
  }
  return /\S+\s*$/.exec(text)?.index ?? text.length;
}
