import { Controller, IpcHandle, IpcStream } from '@desktop-kit/ipc/controller';
import { Inject } from '@nestjs/common';
import type { BatchSnapshot } from '@shared/batch';
import type { RouteHandlers, StreamSink } from '@shared/ipc-routes';
import { booleanField, fieldsOf, textListField } from '@shared/untyped-input';
import { AgentAccessService } from './agent-access.service';

@Controller('agent-access')
export class AgentAccessController implements RouteHandlers<'agent-access'> {
  constructor(@Inject(AgentAccessService) private readonly agents: AgentAccessService) {}

  @IpcHandle('detect')
  detect(input: unknown) {
    return this.agents.detectAgents(booleanField(fieldsOf(input), 'force'));
  }

  @IpcHandle('sync')
  sync(input: unknown) {
    return this.agents.syncAgent(agentIdOf(input));
  }

  @IpcHandle('install')
  install(input: unknown) {
    return this.agents.installAgentPlugin(agentIdOf(input));
  }

  @IpcHandle('batch-install')
  batchInstall(input: unknown) {
    const fields = fieldsOf(input);
    const skipConnected = booleanField(fields, 'skipConnected');
    return this.agents.batchInstallAgents(textListField(fields, 'agentIds'), { skipConnected });
  }

  @IpcHandle('batch-cancel')
  batchCancel() {
    return this.agents.cancelBatch();
  }

  @IpcStream('batch-watch')
  batchWatch(_input: unknown, sink: StreamSink<BatchSnapshot>) {
    return this.agents.subscribeBatch((snapshot) => sink.next(snapshot));
  }
}

/** Not validated here: the service rejects unknown agent ids. */
function agentIdOf(input: unknown): string {
  return (input as { agentId: string }).agentId;
}
