import { register } from 'node:module';
// Compiles TypeScript and resolves the path aliases.
import 'tsx';

/**
 * Returns a file's text for an import with `?raw`, as Vite does.
 * @type {import('node:module').LoadHook}
 */
async function load(url, context, next) {
  if (!url.endsWith('?raw')) return next(url, context);
  const { readFile } = await import('node:fs/promises');
  const text = await readFile(new URL(url), 'utf8');
  return { format: 'module', source: `export default ${JSON.stringify(text)}`, shortCircuit: true };
}

// Node.js runs hooks in a separate thread, which imports them as a module.
register(`data:text/javascript,${encodeURIComponent(`export ${load}`)}`);
