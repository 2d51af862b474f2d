/*
 * Writes checked text to an injected adapter or else to the native clipboard, which it releases
 * when the module is destroyed.
 */
import { IpcException } from '@desktop-kit/ipc/controller';
import { Inject, Injectable, type OnModuleDestroy, Optional } from '@nestjs/common';
import { checkClipboardText } from './clipboard.input';
import { type ClipboardAdapter, NativeClipboard } from './native-clipboard';

const CLIPBOARD_ADAPTER = Symbol('clipboard adapter');

@Injectable()
export class ClipboardService implements OnModuleDestroy {
  #native = new NativeClipboard();

  /** `adapter` replaces the system clipboard. */
  constructor(@Optional() @Inject(CLIPBOARD_ADAPTER) private readonly adapter?: ClipboardAdapter) {}

  async writeText(text: string): Promise<{ ok: true }> {
    // Other modules can call this without the controller, so the text is checked here again.
    const checked = checkClipboardText(text);
    if (this.adapter) await this.adapter.writeText(checked);
    else {
      // Only native failures become CLIPBOARD_UNAVAILABLE, while an adapter's error reaches the
      // caller unchanged.
      await this.#native.writeText(checked).catch(() => {
        throw new IpcException('CLIPBOARD_UNAVAILABLE', "The desktop kit's native clipboard is unavailable");
      });
    }
    return { ok: true };
  }

  onModuleDestroy(): void {
    this.#native.release();
  }
}
