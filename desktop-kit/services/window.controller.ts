import { Inject } from '@nestjs/common';
import type { DownloadOutcome } from '@shared/desktop-kit-types';
import type { RouteHandlers, StreamSink } from '@shared/ipc-routes';
import { Controller, IpcStream } from '../ipc/controller';
import { SystemWindowService } from './window';

@Controller('window')
export class WindowController implements RouteHandlers<'window'> {
  constructor(@Inject(SystemWindowService) private readonly windows: SystemWindowService) {}

  @IpcStream('downloads') downloads(_input: unknown, sink: StreamSink<DownloadOutcome>) {
    return this.windows.watchDownloads((outcome) => sink.next(outcome));
  }
}
