import type { Readable, Writable } from 'node:stream';

/** Carries the browser's protocol: JSON texts, each ended by a zero byte. */
export class DevToolsPipe {
  onmessage?: (message: string) => void;
  onclose?: () => void;

  constructor(
    private readonly toBrowser: Writable,
    fromBrowser: Readable,
  ) {
    let pieces: Buffer[] = [];
    fromBrowser.on('data', (data: Buffer) => {
      let start = 0;
      for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0, start)) {
        pieces.push(data.subarray(start, end));
        const message = Buffer.concat(pieces).toString('utf8');
        pieces = [];
        start = end + 1;
        this.onmessage?.(message);
      }
      if (start < data.length) pieces.push(data.subarray(start));
    });
    fromBrowser.on('close', () => this.onclose?.());
    // Pipe errors are ignored: the exit event reports a dead browser.
    fromBrowser.on('error', () => {});
    toBrowser.on('error', () => {});
  }

  /** Resolves with the first response. A browser whose policy forbids remote debugging never sends one. */
  answered(): Promise<void> {
    return new Promise((resolve) => {
      this.onmessage = () => resolve();
      this.send(JSON.stringify({ id: 0, method: 'Browser.getVersion' }));
    });
  }

  send(message: string): void {
    this.toBrowser.write(`${message}\0`);
  }

  /** The browser quits when its pipe ends. */
  close(): void {
    this.toBrowser.end();
  }
}
