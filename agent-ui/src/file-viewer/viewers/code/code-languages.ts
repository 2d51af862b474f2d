import { lastExtension } from '../../readers/source-details';

const EXTENSIONS_BY_GRAMMAR = {
  bash: ['bash', 'sh', 'zsh'],
  c: ['c', 'h'],
  cpp: ['cc', 'cpp', 'hpp'],
  csharp: ['cs'],
  css: ['css'],
  docker: ['dockerfile'],
  go: ['go'],
  graphql: ['graphql'],
  ini: ['ini'],
  java: ['java'],
  javascript: ['cjs', 'js', 'mjs'],
  jsx: ['jsx'],
  kotlin: ['kt'],
  less: ['less'],
  makefile: ['makefile'],
  markup: ['htm', 'html', 'xml'],
  protobuf: ['proto'],
  python: ['py'],
  ruby: ['rb'],
  rust: ['rs'],
  scss: ['scss'],
  sql: ['sql'],
  toml: ['toml'],
  tsx: ['tsx'],
  typescript: ['ts'],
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

export function codeLanguageForFileName(fileName: string | undefined): string | undefined {
  return codeExtensionLanguages.get(lastExtension(fileName ?? ''));
}

export function pickCodeLanguage(
  fileName: string | undefined,
  language: string | undefined,
): string | undefined {
  return language || codeLanguageForFileName(fileName);
}
