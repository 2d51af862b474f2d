/** These grammars come with the highlighter's core. */
export const coreGrammars = ['markup', 'css', 'clike', 'javascript'];

export const syntaxGrammarLoaders = new Map<string, () => Promise<unknown>>(
  Object.entries({
    bash: () => import('prismjs/components/prism-bash'),
    c: () => import('prismjs/components/prism-c'),
    cpp: () => import('prismjs/components/prism-cpp'),
    csharp: () => import('prismjs/components/prism-csharp'),
    dart: () => import('prismjs/components/prism-dart'),
    diff: () => import('prismjs/components/prism-diff'),
    docker: () => import('prismjs/components/prism-docker'),
    elixir: () => import('prismjs/components/prism-elixir'),
    erlang: () => import('prismjs/components/prism-erlang'),
    go: () => import('prismjs/components/prism-go'),
    graphql: () => import('prismjs/components/prism-graphql'),
    haskell: () => import('prismjs/components/prism-haskell'),
    ini: () => import('prismjs/components/prism-ini'),
    java: () => import('prismjs/components/prism-java'),
    json: () => import('prismjs/components/prism-json'),
    jsx: () => import('prismjs/components/prism-jsx'),
    kotlin: () => import('prismjs/components/prism-kotlin'),
    latex: () => import('prismjs/components/prism-latex'),
    less: () => import('prismjs/components/prism-less'),
    lua: () => import('prismjs/components/prism-lua'),
    makefile: () => import('prismjs/components/prism-makefile'),
    markdown: () => import('prismjs/components/prism-markdown'),
    'markup-templating': () => import('prismjs/components/prism-markup-templating'),
    nginx: () => import('prismjs/components/prism-nginx'),
    objectivec: () => import('prismjs/components/prism-objectivec'),
    perl: () => import('prismjs/components/prism-perl'),
    php: () => import('prismjs/components/prism-php'),
    protobuf: () => import('prismjs/components/prism-protobuf'),
    python: () => import('prismjs/components/prism-python'),
    r: () => import('prismjs/components/prism-r'),
    ruby: () => import('prismjs/components/prism-ruby'),
    rust: () => import('prismjs/components/prism-rust'),
    scala: () => import('prismjs/components/prism-scala'),
    scss: () => import('prismjs/components/prism-scss'),
    sql: () => import('prismjs/components/prism-sql'),
    swift: () => import('prismjs/components/prism-swift'),
    toml: () => import('prismjs/components/prism-toml'),
    tsx: () => import('prismjs/components/prism-tsx'),
    typescript: () => import('prismjs/components/prism-typescript'),
    wasm: () => import('prismjs/components/prism-wasm'),
    yaml: () => import('prismjs/components/prism-yaml'),
  }),
);

/** The grammars that must be registered before each grammar, apart from the core ones. */
export const syntaxGrammarDependencies = new Map(
  Object.entries({
    cpp: ['c'],
    // The markdown grammar colours front matter only if YAML is registered when it loads.
    markdown: ['yaml'],
    objectivec: ['c'],
    php: ['markup-templating'],
    scala: ['java'],
    tsx: ['jsx', 'typescript'],
  }),
);
