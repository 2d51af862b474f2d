import { build, type Rollup } from 'vite';

/**
 * Builds a script that defines `serverFetch`, the interface's proxied fetch, for a page without the
 * interface.
 */
export async function serverFetchScript(): Promise<string> {
  const [bundle] = (await build({
    configFile: false,
    logLevel: 'warn',
    resolve: { tsconfigPaths: true },
    build: {
      write: false,
      lib: { entry: 'renderer/platform/ipc/proxy-fetch.ts', formats: ['iife'], name: 'serverProxy' },
    },
  })) as Rollup.RollupOutput[];
  return `${bundle!.output[0].code}; window.serverFetch = serverProxy.createProxyFetch();`;
}
