import { Module } from '@nestjs/common';
import { ClipboardService } from './clipboard.service';

@Module({
  providers: [ClipboardService],
  exports: [ClipboardService],
})
export class ClipboardModule {}
