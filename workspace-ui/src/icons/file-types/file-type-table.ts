/*
 * Holds the lookup tables that turn file names and suffixes into kinds, and kinds into colours.
 * They are written as one string of words per kind and inverted into maps once, at load time, so
 * that a lookup is a single `get`. Because they are maps, a file called `constructor` finds
 * nothing, where a plain object would return an inherited member. Names and suffixes must be in
 * lower case here, as the resolver lowers a name before looking it up.
 */
import type { FileTypeKind } from './file-type-drawings';

/**
 * Partial, since a kind may lack an entry: `docker` has whole names but no suffixes, and `zip` the
 * reverse.
 */
type WordsByKind = Partial<Record<FileTypeKind, string>>;

/** Inverts a table of words by kind into a map from word to kind. */
function kindsByWord(words: WordsByKind): ReadonlyMap<string, FileTypeKind> {
  // `Object.entries` widens the keys to `string`; the cast restores the kind.
  const entries = Object.entries(words) as [FileTypeKind, string][];
  // If a word is listed under two kinds, the later one wins without a warning. A space at either
  // end of a list would add an empty word.
  return new Map(entries.flatMap(([kind, list]) => list.split(/\s+/).map((word) => [word, kind])));
}

/** Lists a tool's configuration file names for every script extension. */
const scripts = (name: string): string =>
  ['js', 'cjs', 'mjs', 'ts', 'cts', 'mts'].map((type) => `${name}.config.${type}`).join(' ');

/**
 * Whole names are looked up before suffixes, so `package.json` is `npm` though `json` is a known
 * suffix. Names with a leading dot keep it here. `scripts('vite')` expands to six names, from
 * `vite.config.js` to `vite.config.mts`.
 */
const names = kindsByWord({
  astro: scripts('astro'),
  babel: `.babelrc ${scripts('babel')}`,
  bash: '.bashrc .bash_profile .profile .zprofile .zshenv .zshrc',
  biome: 'biome.json biome.jsonc',
  bootstrap: 'bootstrap.css bootstrap.js bootstrap.min.css bootstrap.min.js',
  browserslist: '.browserslistrc browserslist',
  bun: 'bun.lock bun.lockb bunfig.toml',
  claude: 'claude.md claude.local.md',
  docker:
    '.dockerignore compose.yaml compose.yml containerfile docker-compose.yaml docker-compose.yml dockerfile',
  eslint: `.eslintignore .eslintrc ${scripts('eslint')}`,
  git: '.gitattributes .gitignore .gitkeep .gitmodules .mailmap',
  go: 'go.mod go.sum go.work',
  mcp: '.mcp.json mcp.json',
  nextjs: `next-env.d.ts ${scripts('next')}`,
  npm: '.npmignore .npmrc npm-shrinkwrap.json package-lock.json package.json',
  oxc: '.oxfmtrc.json .oxlintrc.json',
  postcss: `.postcssrc ${scripts('postcss')}`,
  prettier: `.prettierignore .prettierrc ${scripts('prettier')}`,
  python: 'pipfile pyproject.toml requirements.txt',
  ruby: 'gemfile gemfile.lock rakefile',
  rust: 'cargo.lock cargo.toml',
  stylelint: `.stylelintignore .stylelintrc ${scripts('stylelint')}`,
  svelte: scripts('svelte'),
  svgo: scripts('svgo'),
  tailwind: scripts('tailwind'),
  text: 'authors changelog license makefile notice readme',
  typescript: 'tsconfig.json',
  vite: `${scripts('vite')} ${scripts('vitest')}`,
  webpack: scripts('webpack'),
});

/**
 * A suffix may span several dots. `.prettierrc.toml` is looked up as `prettierrc.toml` and gives
 * `prettier`; without that entry it would fall through to `toml`, which gives `yml`.
 */
const extensions = kindsByWord({
  astro: 'astro',
  babel: 'babelrc.json',
  bash: 'bash bat cmd command fish ksh ps1 sh zsh',
  c: 'c h',
  cpp: 'cc cpp cxx hh hpp hxx ino',
  css: 'css less',
  database: 'db duckdb sql sqlite sqlite3',
  eslint: 'eslintrc.cjs eslintrc.js eslintrc.json eslintrc.yaml eslintrc.yml',
  font: 'eot otf ttc ttf woff woff2',
  git: 'diff patch',
  go: 'go',
  graphql: 'gql graphql',
  html: 'htm html xhtml xml',
  image: 'avif bmp gif ico jpeg jpg png psd tif tiff webp',
  javascript: 'cjs js mjs',
  json: 'geojson json json5 jsonc jsonl map ndjson webmanifest',
  markdown: 'markdown md mdx',
  postcss: 'pcss postcss',
  prettier: 'prettierrc.json prettierrc.toml prettierrc.yaml prettierrc.yml',
  python: 'ipynb py pyi pyw',
  react: 'jsx tsx',
  ruby: 'erb gemspec rb',
  rust: 'rs',
  sass: 'sass scss',
  stylelint: 'stylelintrc.json stylelintrc.yaml stylelintrc.yml',
  svelte: 'svelte',
  svg: 'svg svgz',
  swift: 'swift',
  table: 'csv numbers ods parquet tsv xls xlsx',
  terraform: 'hcl tf tfstate tfstate.backup tfvars',
  text: 'adoc cfg conf env ini log properties rst rtf tex text txt',
  typescript: 'cts mts ts',
  vscode: 'code-workspace vsix',
  vue: 'vue',
  wasm: 'wasm wat',
  yml: 'toml yaml yml',
  zig: 'zig zon',
  zip: '7z bz2 gz jar kxpack rar tar tgz xz zip zst',
});

/** Media and document types that the preview supports. They take priority over the general table. */
export const FILE_TYPE_OVERRIDES = kindsByWord({
  image: 'apng heic heif',
  pdf: 'pdf',
  word: 'doc docx',
  ppt: 'ppt pptx',
  text: 'epub',
  audio: 'mp3 wav m4a aac flac ogg opus wma aiff',
  video: 'mp4 avi mov webm mkv m4v wmv flv mpeg mpg',
});

/** The colours are theme variables, so they work in both themes. Other kinds use the text colour. */
const tones = {
  accent:
    'astro babel c cpp go graphql javascript python react ruby rust svelte swift typescript vue wasm zig',
  magenta: 'css html postcss sass tailwind',
  gold: 'database json table yml',
  purple: 'image svg',
  success: 'bash',
};

/**
 * Kinds must be separated by exactly one space in `tones`, as the split below takes a plain space.
 * The cast hides a misspelt kind from the type checker.
 */
const colors = new Map(
  Object.entries(tones).flatMap(([tone, kinds]) => {
    // For `bash`, the tone `success` gives `var(--kx-ui-color-success)`.
    const color = `var(--kx-ui-color-${tone})`;
    return kinds.split(' ').map((kind) => [kind as FileTypeKind, { light: color, dark: color }] as const);
  }),
);

/** Names and suffixes in lower case, suffixes without their first dot. */
export const fileTypeTable = { names, extensions, colors };
