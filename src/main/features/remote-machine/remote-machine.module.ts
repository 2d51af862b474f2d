import { Global, Module } from '@nestjs/common';
import { RemoteMachineController } from './remote-machine.controller';
import { RemoteMachineService } from './remote-machine.service';

@Global()
@Module({
  controllers: [RemoteMachineController],
  providers: [RemoteMachineService],
  exports: [RemoteMachineService],
})
export class RemoteMachineModule {}
