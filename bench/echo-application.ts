/*
 * Starts a desktop application whose one module answers two IPC calls, with no plugins and with
 * default preferences, so a call costs little beyond its transport.
 */
import { desktopConfig, resolveMainWindowOptions } from '@config/desktop.config';
import { productSettings } from '@config/product.config';
import { DesktopFactory } from '@desktop-kit/factory';
import { Controller, IpcHandle } from '@desktop-kit/ipc/controller';
import { Module } from '@nestjs/common';
import { DEFAULT_PREFERENCES } from '@shared/preferences';
import { fieldsOf, numberField } from '@shared/untyped-input';

/** Echoes a value, or accepts a body and returns one of the requested length. */
@Controller('echo')
class EchoController {
  @IpcHandle('value') value(input: unknown) {
    return input;
  }

  @IpcHandle('body') body(input: unknown) {
    // A missing length counts as 0 and gives an empty body. The text repeats to fill the buffer:
    // 12 bytes hold "quorindalequ", which are 16 characters in Base64.
    const bytes = Buffer.alloc(numberField(fieldsOf(input), 'bytes') ?? 0, 'quorindale');
    return { bodyBase64: bytes.toString('base64') };
  }
}

@Module({ controllers: [EchoController] })
class EchoModule {}

DesktopFactory.run({
  config: desktopConfig,
  product: productSettings(process.env),
  module: async () => EchoModule,
  plugins: async () => [],
  window: resolveMainWindowOptions(),
  appearance: async () => DEFAULT_PREFERENCES,
});
