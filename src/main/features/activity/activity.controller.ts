import { Controller, IpcHandle, IpcStream } from '@desktop-kit/ipc/controller';
import { Inject } from '@nestjs/common';
import type { BatchSnapshot } from '@shared/batch';
import type { RouteHandlers, StreamSink } from '@shared/ipc-routes';
import { fieldsOf, numberField, textField, textListField } from '@shared/untyped-input';
import { ActivityService } from './activity.service';

const DEFAULT_LIMIT = 50;
const MAX_LIMIT = 2000;

@Controller('activity')
export class ActivityController implements RouteHandlers<'activity'> {
  constructor(@Inject(ActivityService) private readonly activity: ActivityService) {}

  @IpcHandle('list')
  list(input: unknown) {
    const limit = Math.trunc(numberField(fieldsOf(input), 'limit') ?? DEFAULT_LIMIT);
    return this.activity.listSessions(Math.min(Math.max(limit, 1), MAX_LIMIT));
  }

  @IpcHandle('list-page')
  listPage(input: unknown) {
    const fields = fieldsOf(input);
    return this.activity.listSessionsPage({
      agentId: textField(fields, 'agentId'),
      force: fields.force === true,
      rescan: fields.rescan === true,
      limit: numberField(fields, 'limit'),
      offset: numberField(fields, 'offset'),
    });
  }

  @IpcHandle('recent-uncommitted')
  recentUncommitted(input: unknown) {
    const fields = fieldsOf(input);
    return this.activity.listRecentUncommittedSessionIds({
      agentId: textField(fields, 'agentId'),
      days: numberField(fields, 'days'),
    });
  }

  @IpcHandle('detail')
  detail(input: unknown) {
    const sessionId = textField(fieldsOf(input), 'sessionId');
    return sessionId ? this.activity.getSessionDetail(sessionId) : null;
  }

  @IpcHandle('commit')
  commit(input: unknown) {
    const fields = fieldsOf(input);
    const sessionId = textField(fields, 'sessionId');
    if (!sessionId) return { ok: false, message: '缺少会话 ID', sessionId: '' };
    return this.activity.commitSessionToQuorindale(sessionId, { force: fields.force === true });
  }

  @IpcHandle('batch-commit')
  batchCommit(input: unknown) {
    const fields = fieldsOf(input);
    return this.activity.batchCommitSessions(textListField(fields, 'sessionIds'), {
      skipCommitted: fields.skipCommitted !== false,
    });
  }

  @IpcHandle('batch-cancel')
  batchCancel() {
    return this.activity.cancelBatch();
  }

  @IpcStream('batch-watch')
  batchWatch(_input: unknown, sink: StreamSink<BatchSnapshot>) {
    return this.activity.subscribeBatch((snapshot) => sink.next(snapshot));
  }
}
