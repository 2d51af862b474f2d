/** For POSIX shells: nothing between single quotes means anything. */
export function shellQuote(text: string): string {
  return `'${text.replaceAll("'", "'\\''")}'`;
}

export function powershellQuote(text: string): string {
  // PowerShell takes typographic single quotes for plain ones.
  return `'${text.replace(/['‘’‚‛]/g, '$&$&')}'`;
}
