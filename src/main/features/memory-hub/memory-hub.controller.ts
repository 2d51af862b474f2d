import { Controller, IpcHandle, IpcStream } from '@desktop-kit/ipc/controller';
import { Inject } from '@nestjs/common';
import type { BatchSnapshot } from '@shared/batch';
import type { RouteHandlers, RouteInput, StreamSink } from '@shared/ipc-routes';
import { fieldsOf, textListField } from '@shared/untyped-input';
import { MemoryHubService } from './memory-hub.service';

@Controller('memory-hub')
export class MemoryHubController implements RouteHandlers<'memory-hub'> {
  constructor(@Inject(MemoryHubService) private readonly memories: MemoryHubService) {}

  @IpcHandle('list')
  list() {
    return this.memories.listLocalMemories();
  }

  @IpcHandle('read')
  read(input: unknown) {
    const { fileId } = input as RouteInput<'memory-hub.read'>;
    return this.memories.readMemoryContent(fileId);
  }

  @IpcHandle('sync')
  sync(input: unknown) {
    const { fileId } = input as RouteInput<'memory-hub.sync'>;
    return this.memories.syncMemoryToQuorindale(fileId);
  }

  @IpcHandle('batch-sync')
  batchSync(input: unknown) {
    const fields = fieldsOf(input);
    return this.memories.batchSyncMemories(textListField(fields, 'fileIds'), {
      skipUpToDate: fields.skipUpToDate !== false,
    });
  }

  @IpcHandle('batch-cancel')
  batchCancel() {
    return this.memories.cancelBatch();
  }

  @IpcStream('batch-watch')
  batchWatch(_input: unknown, sink: StreamSink<BatchSnapshot>) {
    return this.memories.subscribeBatch((snapshot) => sink.next(snapshot));
  }

  @IpcHandle('open-folder')
  openFolder(input: unknown) {
    const { filePath } = input as RouteInput<'memory-hub.open-folder'>;
    return this.memories.openLocalFile(filePath);
  }
}
