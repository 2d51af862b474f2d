import { Controller, IpcHandle, IpcStream } from '@desktop-kit/ipc/controller';
import { unreadableFiles } from '@desktop-kit/system/unreadable-files';
import { Inject } from '@nestjs/common';
import type { SystemStatusSnapshot } from '@shared/desktop-kit-types';
import type { RouteHandlers, StreamSink } from '@shared/ipc-routes';
import { parseWatchSystemStatusInput } from './system-status.input';
import { SystemStatusService } from './system-status.service';

@Controller('system-status')
export class SystemStatusController implements RouteHandlers<'system-status'> {
  constructor(@Inject(SystemStatusService) private readonly status: SystemStatusService) {}

  @IpcHandle('get') get() {
    return this.status.getSnapshot();
  }

  @IpcStream('watch') watch(input: unknown, sink: StreamSink<SystemStatusSnapshot>) {
    return this.status.subscribe(sink.next, parseWatchSystemStatusInput(input));
  }

  @IpcStream('unreadable-files') unreadableFiles(_input: unknown, sink: StreamSink<string>) {
    return unreadableFiles.watch((path) => sink.next(path));
  }
}
