import { productSettings } from '@config/product.config';

/** One of the product's scripts that install the plug-ins. */
export interface InstallScript {
  /** Mirrors of the same file, tried in order. */
  urls: [string, ...string[]];
  /** A script with another digest never runs. */
  sha256: string;
}

const { documentationOrigins, installScriptSha256, productWebOrigin, releaseBucketUrl } = productSettings(
  process.env,
);

export const BASH_INSTALL_SCRIPT: InstallScript = {
  urls: [`${productWebOrigin}/install`, ...fallbackUrls('install.sh')],
  sha256: installScriptSha256.bash,
};

export const POWERSHELL_INSTALL_SCRIPT: InstallScript = {
  urls: [`${productWebOrigin}/install.ps1`, ...fallbackUrls('install.ps1')],
  sha256: installScriptSha256.powershell,
};

function fallbackUrls(name: string): string[] {
  return [
    ...documentationOrigins.toReversed().map((origin) => `${origin}/dl/memory-plugin-shared/${name}`),
    `${releaseBucketUrl}/memory-plugin-shared/${name}`,
  ];
}
