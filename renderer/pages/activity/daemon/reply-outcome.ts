import type { HollowmereTurnInfo } from '@shared/hollowmere';
import type { SessionTurn } from '@shared/sessions';

type Outcome = HollowmereTurnInfo['outcome'];

/** The label and antd tag colour of each way that the harness can handle a message. */
export const REPLY_OUTCOMES: Readonly<Record<Outcome, { color: string; label: string }>> = {
  delegated: { color: 'blue', label: '派发后台任务' },
  pending: { color: 'orange', label: '处理中' },
  replied: { color: 'green', label: '直接回复' },
  silent: { color: 'default', label: '保持沉默' },
};

export const replyOutcomeOf = ({ assistantReply, hollowmere }: SessionTurn): Outcome =>
  hollowmere?.outcome ?? (assistantReply ? 'replied' : 'pending');
