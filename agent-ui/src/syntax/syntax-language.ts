import { coreGrammars, syntaxGrammarLoaders } from './grammar-loaders';
import { registeredGrammar } from './highlighter';

const ALIASES_BY_GRAMMAR = {
  json: ['application/json', 'application/x-ndjson', 'jsonl', 'ndjson'],
  markdown: ['text/markdown', 'md', 'mdx'],
  javascript: ['application/javascript', 'text/javascript', 'js', 'cjs', 'mjs'],
  typescript: ['application/typescript', 'text/typescript', 'ts'],
  yaml: ['application/yaml', 'application/x-yaml', 'text/yaml', 'yml'],
  markup: ['application/xml', 'text/xml', 'text/html', 'html', 'htm', 'xhtml', 'xml', 'svg'],
  css: ['text/css'],
  python: ['text/x-python', 'py', 'pyw'],
  ruby: ['rb', 'rake', 'gemspec'],
  rust: ['rs'],
  csharp: ['cs'],
  kotlin: ['kt', 'kts'],
  bash: ['sh', 'zsh', 'shell', 'fish'],
  c: ['h'],
  cpp: ['cc', 'hpp', 'cxx', 'hxx'],
  ini: ['cfg', 'conf'],
  elixir: ['ex', 'exs'],
  erlang: ['erl', 'hrl'],
  haskell: ['hs', 'lhs'],
  objectivec: ['m', 'mm'],
  perl: ['pl', 'pm'],
  r: ['rmd'],
  graphql: ['gql'],
  latex: ['tex'],
  wasm: ['wat'],
  diff: ['patch'],
  docker: ['dockerfile'],
  protobuf: ['proto'],
};

/** Maps MIME types and extensions to grammar keys. */
const syntaxLanguageAliases = new Map(
  Object.entries(ALIASES_BY_GRAMMAR).flatMap(([key, aliases]) =>
    aliases.map((alias) => [alias, key] as const),
  ),
);

const PLAIN_TYPES = ['text', 'txt', 'plaintext', 'text/plain'];
const SHELL_PROFILES = ['.bashrc', '.zshrc', '.bash_profile'];

/**
 * Returns a grammar key, `plaintext`, or the file's extension if nothing matches.
 * `fileType` is a MIME type, an extension or a grammar key, and wins over the name.
 */
export function resolveSyntaxLanguage({
  fileType,
  fileName,
}: {
  fileType?: string;
  fileName?: string;
}): string {
  const type = (fileType ?? '').split(';')[0]!.trim().toLowerCase();
  if (PLAIN_TYPES.includes(type)) return 'plaintext';
  return grammarKeyOf(type) ?? languageOfFileName(fileName ?? '');
}

function languageOfFileName(fileName: string): string {
  const name = fileName.split(/[/\\]/).at(-1)!.trim().toLowerCase();
  const extension = name.split('.').at(-1)!;
  const key = grammarKeyOf(extension);
  if (key) return key;
  if (name.startsWith('dockerfile.')) return 'docker';
  if (name === 'gnumakefile') return 'makefile';
  return SHELL_PROFILES.includes(name) ? 'bash' : extension;
}

function grammarKeyOf(name: string): string | undefined {
  const key = syntaxLanguageAliases.get(name) ?? name;
  return syntaxGrammarLoaders.has(key) || coreGrammars.includes(key) || registeredGrammar(key)
    ? key
    : undefined;
}
