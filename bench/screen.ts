import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { closeSync, openSync, readSync } from 'node:fs';
import { join } from 'node:path';

const WIDTH = 1400;
const HEIGHT = 900;
const BYTES_PER_PIXEL = 4;

/** A virtual display whose framebuffer is a file. */
export class Screen {
  #picture: number;

  /** Returns null if Xvfb isn't installed. */
  static async open(folder: string): Promise<Screen | null> {
    const size = `${WIDTH}x${HEIGHT}x24`;
    const server = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', size, '-fbdir', folder], {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    });
    if (!(await once(server, 'spawn').catch(() => null))) return null;
    // Also when a measurement fails.
    process.once('exit', () => server.kill());
    const [number] = await once(server.stdio[3]!, 'data');
    return new Screen(server, `:${String(number).trim()}`, join(folder, 'Xvfb_screen0'));
  }

  private constructor(
    private readonly server: ChildProcess,
    readonly name: string,
    file: string,
  ) {
    this.#picture = openSync(file, 'r');
  }

  /** Resolves when the middle of the screen has one of the colours, given as 0xrrggbb. */
  async shows(colours: number[], signal: AbortSignal): Promise<void> {
    while (!colours.includes(this.#middle())) {
      signal.throwIfAborted();
      await new Promise((resolve) => setTimeout(resolve, 2));
    }
  }

  close(): void {
    closeSync(this.#picture);
    this.server.kill();
  }

  #middle(): number {
    const header = Buffer.alloc(4);
    readSync(this.#picture, header, 0, 4, 0);
    // The file is a window dump: a header, a table of 256 colours with 12 bytes each, the pixels.
    const pixels = header.readUInt32BE() + 256 * 12;
    const pixel = Buffer.alloc(BYTES_PER_PIXEL);
    readSync(this.#picture, pixel, 0, BYTES_PER_PIXEL, pixels + (HEIGHT / 4) * WIDTH * 4 + WIDTH * 2);
    return pixel.readUInt32LE() & 0xffffff;
  }
}
