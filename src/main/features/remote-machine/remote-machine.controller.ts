import { Controller, IpcHandle } from '@desktop-kit/ipc/controller';
import { Inject } from '@nestjs/common';
import type { RouteHandlers } from '@shared/ipc-routes';
import { LOCAL_MACHINE_ID, type MachineInput } from '@shared/machines';
import { type Fields, fieldsOf, numberField, textField } from '@shared/untyped-input';
import { RemoteMachineService } from './remote-machine.service';

@Controller('machines')
export class RemoteMachineController implements RouteHandlers<'machines'> {
  constructor(@Inject(RemoteMachineService) private readonly machines: RemoteMachineService) {}

  @IpcHandle('get-state')
  getState() {
    return this.machines.getState();
  }

  @IpcHandle('test')
  test(input: unknown) {
    return this.machines.testConnection(machineInput(fieldsOf(input)));
  }

  @IpcHandle('save')
  save(input: unknown) {
    const fields = fieldsOf(input);
    return this.machines.saveAndTestMachine({
      ...machineInput(fields),
      id: textField(fields, 'id'),
      name: textField(fields, 'name'),
      source: fields.source === 'ssh-config' ? 'ssh-config' : 'manual',
      activate: fields.activate !== false,
    });
  }

  @IpcHandle('set-active')
  setActive(input: unknown) {
    return this.machines.setActiveMachine(textField(fieldsOf(input), 'machineId') ?? LOCAL_MACHINE_ID);
  }

  @IpcHandle('delete')
  delete(input: unknown) {
    return this.machines.deleteMachine(textField(fieldsOf(input), 'machineId') ?? '');
  }
}

function machineInput(fields: Fields): MachineInput {
  return {
    host: textField(fields, 'host') ?? '',
    identityFile: textField(fields, 'identityFile'),
    port: numberField(fields, 'port'),
    username: textField(fields, 'username'),
  };
}
