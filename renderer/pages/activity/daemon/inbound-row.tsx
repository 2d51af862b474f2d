/*
 * Places an incoming message across three lanes: the speech itself, the bridge with injection and
 * search, and the memory card. The message is analysed once and the result is shared by all lanes,
 * so their counts cannot differ. They also share `fold`, which lets a control in the speech open
 * content in the card.
 */
import { formatClockTime } from '@renderer/pages/activity/lanes/clock-time';
import { FoldBar, FoldText } from '@renderer/pages/activity/lanes/fold';
import { LaneRow } from '@renderer/pages/activity/lanes/lane-stage';
import { Speech } from '@renderer/pages/activity/lanes/speech';
import type { FoldOf } from '@renderer/pages/activity/lanes/use-folds';
import type { SessionTurn } from '@shared/sessions';
import { Tag } from 'antd';
import { InboundBridge } from './inbound-bridge';
import { InboundCard } from './inbound-card';
import { describeInbound, type InboundMessage } from './inbound-message';

interface DaemonInboundRowProps {
  turn: SessionTurn;
  isEpoch: boolean;
  fold: FoldOf;
}

const MESSAGE_LIMIT = 150;

/** Shows a message with the context that the model received and looked up before replying. */
export function DaemonInboundRow({ turn, isEpoch, fold }: DaemonInboundRowProps) {
  const { hollowmere, startedAt, userPrompt } = turn;
  const inbound = describeInbound(turn);
  // `||` also replaces an empty name, so there is a first character to use as the mark.
  const sender = hollowmere?.senderName || '用户';
  // Spreading the name splits it by code points, so a leading emoji outside the basic range is not
  // cut into half a surrogate pair as `sender[0]` would do. The chat's name is shown only in an
  // epoch, where turns of several chats are mixed.
  return (
    <LaneRow
      dialog={
        <Speech
          mark={<span className="kx-daemon-sender">{[...sender][0]}</span>}
          name={sender}
          note={isEpoch && hollowmere?.chatName && <Tag>{hollowmere.chatName}</Tag>}
          time={formatClockTime(startedAt)}
          isAnswered
        >
          <FoldText
            {...fold('prompt')}
            text={userPrompt}
            limit={MESSAGE_LIMIT}
            labels={['展开完整消息 ▾', '收起消息 ▴']}
          />
          <small>{inbound.hint}</small>
          <ContextMarker inbound={inbound} fold={fold} />
        </Speech>
      }
      bridge={<InboundBridge turn={turn} inbound={inbound} />}
      memory={<InboundCard turn={turn} inbound={inbound} fold={fold} />}
    />
  );
}

/**
 * Closes the message with a line on what was assembled for it, or with nothing if there was no
 * context, search or hit.
 */
function ContextMarker({ inbound, fold }: { inbound: InboundMessage; fold: FoldOf }) {
  const { contextParts, hasContext, hits, kxReadCalls } = inbound;
  const reads = kxReadCalls.length;
  if (!hasContext && reads === 0 && hits === 0) return null;
  const text = (
    <>
      <b>↳ 已装配上下文</b>
      {contextParts && ` · ${contextParts}`}
      {hits > 0 && ` · 命中 ${hits} 条记忆`}
    </>
  );
  // Built with its separator so that it can precede either label: two reads give 'KX MCP ×2 · 查看详情
  // ▾', and none leaves the label bare.
  const calls = reads > 0 ? `KX MCP ×${reads} · ` : '';
  // The bar toggles the same 'context' fold as the memory card, so the details open over there and
  // not below this line.
  return (
    <div className="kx-speech__end">
      {hasContext ? (
        <FoldBar {...fold('context')} labels={[`${calls}查看详情 ▾`, `${calls}收起 ▴`]}>
          {text}
        </FoldBar>
      ) : (
        // There is no injected context to expand.
        <>
          <span>{text}</span>
          {reads > 0 && <span>{`KX MCP ×${reads}`}</span>}
        </>
      )}
    </div>
  );
}
