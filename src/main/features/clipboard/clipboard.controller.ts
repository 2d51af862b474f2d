/*
 * Takes clipboard requests from IPC, extracts the text and passes it to the service.
 */
import { Controller, IpcHandle } from '@desktop-kit/ipc/controller';
import { Inject } from '@nestjs/common';
import type { RouteHandlers } from '@shared/ipc-routes';
import { parseWriteClipboardTextInput } from './clipboard.input';
import { ClipboardService } from './clipboard.service';

@Controller('clipboard')
export class ClipboardController implements RouteHandlers<'clipboard'> {
  constructor(@Inject(ClipboardService) private readonly clipboard: ClipboardService) {}

  /**
   * This isn't async, so invalid input throws at once instead of giving a rejected promise.
   */
  @IpcHandle('write-text') writeText(input: unknown) {
    return this.clipboard.writeText(parseWriteClipboardTextInput(input));
  }
}
