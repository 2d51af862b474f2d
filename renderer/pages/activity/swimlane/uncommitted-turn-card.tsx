import { MemoryCard } from '@renderer/pages/activity/memories/memory-card';
import type { TurnReplyInputs } from '@renderer/pages/activity/strategies/activity-strategy';
import type { PluginMechanism } from './agent-hooks';
import { isCaptured } from './turn-commit';

/** An earlier turn, which will be committed together with later ones. */
export function UncommittedTurnCard({
  turn,
  turnNumber,
  hooks: { captureHook, commitApi },
  prefix,
}: Pick<TurnReplyInputs, 'turn' | 'turnNumber'> & PluginMechanism) {
  const captured = isCaptured(turn.commit);
  return (
    <MemoryCard
      title={captured ? '会话消息捕获' : '未记录捕获状态'}
      note={turnNumber && `第 ${turnNumber} 轮完成`}
    >
      {captured ? (
        <p>
          通过 <code>{captureHook}</code> {prefix} 写入本轮对话消息，待后续轮次或会话结束时统一触发{' '}
          <code>{commitApi}</code>。
        </p>
      ) : (
        <p>
          本轮未检测到 <code>{captureHook}</code> {prefix} 捕获记录。
        </p>
      )}
    </MemoryCard>
  );
}
