import { Global, Module } from '@nestjs/common';
import { RemoteMachineService } from './remote-machine.service';

@Global()
@Module({
  providers: [RemoteMachineService],
  exports: [RemoteMachineService],
})
export class RemoteMachineModule {}
