/*
 * Maps file names to syntax grammars and lists the extensions that the code viewer claims.
 * Everything derives from one table, grouped by grammar for editing and inverted once at load time
 * for lookup. An explicit language takes precedence over the file name.
 */
import { lastExtension } from '../../readers/source-details';

/**
 * An extension belongs under one grammar only: in the inverted map a later entry would replace an
 * earlier one. Thus `h` gives `c`, not `cpp`.
 */
const EXTENSIONS_BY_GRAMMAR = {
  bash: ['bash', 'sh', 'zsh'],
  c: ['c', 'h'],
  cpp: ['cc', 'cpp', 'hpp'],
  csharp: ['cs'],
  css: ['css'],
  dart: ['dart'],
  docker: ['dockerfile'],
  elixir: ['ex', 'exs'],
  erlang: ['erl', 'hrl'],
  go: ['go'],
  graphql: ['graphql'],
  haskell: ['hs'],
  ini: ['ini'],
  java: ['java'],
  javascript: ['cjs', 'js', 'mjs'],
  jsx: ['jsx'],
  kotlin: ['kt'],
  latex: ['tex'],
  less: ['less'],
  lua: ['lua'],
  makefile: ['makefile'],
  markup: ['htm', 'html', 'xml'],
  objectivec: ['m', 'mm'],
  perl: ['pl', 'pm'],
  php: ['php'],
  protobuf: ['proto'],
  python: ['py'],
  r: ['r'],
  ruby: ['rb'],
  rust: ['rs'],
  scala: ['scala'],
  scss: ['scss'],
  sql: ['sql'],
  swift: ['swift'],
  toml: ['toml'],
  tsx: ['tsx'],
  typescript: ['ts'],
  wasm: ['wat'],
  yaml: ['yaml', 'yml'],
};

const codeExtensionLanguages = new Map(
  Object.entries(EXTENSIONS_BY_GRAMMAR).flatMap(([key, extensions]) =>
    extensions.map((extension) => [extension, key] as const),
  ),
);

/** HTML files belong to the HTML viewer, although their source view uses a grammar from this table. */
export const codeLanguageExtensions = [...codeExtensionLanguages.keys()].filter(
  (extension) => extension !== 'html' && extension !== 'htm',
);

/**
 * Gives `undefined` for an extension outside the table, and the viewer then shows plain text
 * without colours.
 */
export function codeLanguageForFileName(fileName: string | undefined): string | undefined {
  return codeExtensionLanguages.get(lastExtension(fileName ?? ''));
}

/** Whether a file is code by its whole name, which has no extension to go by. */
export function isCodeFileName(fileName: string): boolean {
  // Compares the whole name without regard to case: `Dockerfile` matches, `Dockerfile.dev`
  // doesn't.
  return ['dockerfile', 'makefile'].includes(fileName.toLowerCase());
}

export function pickCodeLanguage(
  fileName: string | undefined,
  language: string | undefined,
): string | undefined {
  // With `||`, an empty language also falls back to the file name.
  return language || codeLanguageForFileName(fileName);
}
