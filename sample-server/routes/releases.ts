/*
 * Tells the desktop app which release is the latest and answers downloads with a short text in
 * place of an installer. The manifest is built per request from links that share one build ID and
 * version.
 */
import { PRODUCT_SETTINGS } from '@config/product.config';
import { file, json } from '../http/answer';
import { get, type Route } from '../http/route';

const BUILD_ID = '20471';

/**
 * Serves the latest release's manifest. Its links must be https, so they point to the real download location.
 */
export function updateRoutes(): Route[] {
  const { version, releaseFilesUrl, updateProjectId } = PRODUCT_SETTINGS;
  // For darwin-arm64 the parts after the base URL are project, build, version, darwin-arm64 and
  // Quorindale-<version>-mac-arm64.dmg, joined by slashes.
  const link = (directory: string, name: string) =>
    [releaseFilesUrl, updateProjectId, BUILD_ID, version, directory, `Quorindale-${version}-${name}`].join(
      '/',
    );
  const platform = (download_urls: Record<string, string>) => ({
    version,
    extra: { buildId: BUILD_ID },
    urls: [{ region: 'cn', download_urls }],
  });
  return [
    get('/api/sdk/check_update', () =>
      json({
        err_code: 0,
        data: {
          buildId: BUILD_ID,
          manifest: {
            darwin: platform({
              arm64: link('darwin-arm64', 'mac-arm64.dmg'),
              x64: link('darwin-x64', 'mac-x64.dmg'),
            }),
            win32: platform({ x64: link('win32-x64', 'win-x64.exe') }),
            linux: platform({ x64: link('linux-x64', 'linux-amd64.deb') }),
          },
        },
      }),
    ),
  ];
}

export function releaseFileRoutes(): Route[] {
  // The five parameters follow the order in which link joins its parts after the base URL. Just
  // the file name is used, so any project, build or version is accepted.
  return [
    get('/desktop/:project/:build/:version/:platform/:file', ({ params }) =>
      file(`The sample server has no installers: ${params.file}\n`, params.file!),
    ),
  ];
}
