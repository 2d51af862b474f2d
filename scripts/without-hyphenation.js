const PATTERN_LOADER = /^\t\["[\w-]+"\]: \(\) => import\("\.\/[\w-]+\.js"\),?$/gm;

/**
 * Leaves Univer's hyphenation patterns out of the build: 4.5 MB in 77 chunks that only its text documents use.
 * Univer skips hyphenation for a language that has no loader.
 * @returns {import('vite').Plugin}
 */
export function withoutHyphenation() {
  return {
    name: 'without-hyphenation',
    apply: 'build',
    transform: {
      filter: { id: /@univerjs\/engine-render\/lib\/es\/doc-skeleton-/ },
      handler: (code) => ({ code: code.replace(PATTERN_LOADER, ''), map: null }),
    },
  };
}
