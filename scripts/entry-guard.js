/** The packages that the first picture needs. Their own dependencies come with them. */
const START_PACKAGES = ['react', 'react-dom', 'antd', '@tanstack/react-query'];

/**
 * Fails the build when our code makes the page load any other package before its first picture.
 * @returns {import('vite').Plugin}
 */
export function entryGuard() {
  return {
    name: 'entry-guard',
    apply: 'build',
    buildEnd(error) {
      if (error) return;
      const loadedAtStart = new Set([...this.getModuleIds()].filter((id) => this.getModuleInfo(id)?.isEntry));
      const breaches = [];
      // A set also iterates over what is added meanwhile.
      for (const importer of loadedAtStart) {
        for (const id of this.getModuleInfo(importer)?.importedIds ?? []) {
          const name = packageOf(id);
          if (!name) loadedAtStart.add(id);
          else if (!START_PACKAGES.includes(name)) breaches.push(`${importer} imports "${name}"`);
        }
      }
      if (!breaches.length) return;
      const rule = `The entry chunk may use only ${START_PACKAGES.join(', ')}; load the rest with import().`;
      this.error([rule, ...breaches].join('\n'));
    },
  };
}

const packageOf = (/** @type {string} */ id) => /.*\/node_modules\/((?:@[^/]+\/)?[^/]+)/.exec(id)?.[1];
