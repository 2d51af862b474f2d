import { dirname, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { runProcess } from '@desktop-kit/system/child-process';
import { Inject, Injectable, Logger, Optional } from '@nestjs/common';
import { textFor } from './interface-language';
import { DesktopRuntimeEnvironment } from './runtime-environment';
import { handOver, sessionBusCall } from './system-program';

// Other schemes could launch a program with input from a page or a server.
const OPENED_SCHEMES = ['http:', 'https:', 'mailto:', 'tel:'];

const OPENERS: { [platform in NodeJS.Platform]?: [command: string, ...args: string[]] } = {
  darwin: ['open'],
  win32: ['rundll32.exe', 'url.dll,FileProtocolHandler'],
};

/** Opens URLs and files with the system's own programs. */
@Injectable()
export class SystemExternalService {
  #logger = new Logger(SystemExternalService.name);
  #platform: NodeJS.Platform;

  constructor(@Optional() @Inject(DesktopRuntimeEnvironment) environment?: DesktopRuntimeEnvironment) {
    this.#platform = environment?.platform ?? process.platform;
  }

  /** Opens a URL with the system's default handler. */
  async openUrl(url: string): Promise<void> {
    const address = URL.canParse(url) ? new URL(url) : null;
    if (!address || !OPENED_SCHEMES.includes(address.protocol)) {
      throw new Error('Only web, mail and telephone addresses can be opened');
    }
    const [command, ...args] = OPENERS[this.#platform] ?? ['xdg-open'];
    try {
      await handOver(command, [...args, address.href.replace(/["\s]/g, encodeURIComponent)]);
    } catch (cause) {
      throw new Error(textFor(`无法打开页面 ${url}`, `This page couldn't be opened: ${url}`), { cause });
    }
  }

  /** Shows a file or folder in the system's file manager, without waiting for it. */
  showItemInFolder(path: string): void {
    this.#reveal(resolve(path)).catch((error) =>
      this.#logger.warn(`The file manager could not show "${path}": ${error.message}`),
    );
  }

  async #reveal(path: string): Promise<void> {
    if (this.#platform === 'darwin') return handOver('open', ['-R', path]);
    if (this.#platform === 'win32') {
      // Explorer needs the quotes inside the argument, and its exit status is meaningless.
      const options = { windowsVerbatimArguments: true };
      return handOver('explorer.exe', [`/select,"${path}"`], options).catch(() => {});
    }
    const { command, args, env } = sessionBusCall(
      'org.freedesktop.FileManager1',
      '/org/freedesktop/FileManager1',
      'org.freedesktop.FileManager1.ShowItems',
      JSON.stringify([pathToFileURL(path).href]),
      '""',
    );
    const shown = await runProcess(command, args, { env, timeoutMs: 6000 });
    if (shown.code !== 0) await handOver('xdg-open', [dirname(path)]);
  }
}
