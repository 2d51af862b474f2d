/*
 * Renders what was logged about one turn's injected context: a summary line first, then
 * preferences, recent chat lines, tasks and the raw input, leaving out whatever is empty. Open and
 * closed states belong to the caller: `fold` takes a string key and returns the props that are
 * spread into the fold controls, so two blocks sharing a key would share one state.
 */
import { FoldButton, FoldText } from '@renderer/pages/activity/lanes/fold';
import { formatCount } from '@renderer/pages/activity/lanes/format-count';
import type { FoldOf } from '@renderer/pages/activity/lanes/use-folds';
import type { HollowmereTurnInfo } from '@shared/hollowmere';

interface InjectedContextProps {
  turn: HollowmereTurnInfo;
  fold: FoldOf;
}

/** Shows the context that the daemon injected, as far as it was logged. */
export function InjectedContext({ turn, fold }: InjectedContextProps) {
  const { injectedContext } = turn;
  // A turn without logged context falls back to an empty object, so the blocks below need no
  // further checks.
  const { historyChars = 0, model, runtime, truncated } = injectedContext ?? {};
  const { rawInputPreview, recentChatLines = [], tasksSummary } = injectedContext ?? {};
  // Absent parts become falsy and are filtered out before joining, so a lone runtime leaves no
  // stray separator.
  const run = [
    runtime && `运行时 ${runtime}`,
    model,
    historyChars > 0 && `会话历史 ${formatCount(historyChars)} 字符`,
  ];
  const raw = fold('raw');
  return (
    <div className="kx-injected-context">
      <p>{run.filter(Boolean).join(' · ')}</p>
      {truncated && <p>活动日志仅留存前 4000 字符，尾部已截断</p>}
      <Preferences turn={turn} fold={fold} />
      {recentChatLines.length > 0 && (
        <>
          <h4>近期对话上下文（{recentChatLines.length} 条）</h4>
          <p>{recentChatLines.join('\n')}</p>
        </>
      )}
      {tasksSummary && (
        <>
          <h4>活跃任务上下文</h4>
          <pre className="kx-raw-text">{tasksSummary}</pre>
        </>
      )}
      {rawInputPreview && (
        <>
          <FoldButton {...raw} labels={['查看原始注入文本 ▾', '收起原始注入文本 ▴']} />
          {raw.isOpen && <pre className="kx-raw-text">{rawInputPreview}</pre>}
        </>
      )}
    </div>
  );
}

const PREFERENCE_LIMIT = 110;

function Preferences({
  turn: { injectedContext, ownerPrefFiles, senderPrefFiles },
  fold,
}: InjectedContextProps) {
  const preferences = injectedContext?.preferences ?? [];
  const logged = preferences.length;
  // These counts come from the turn itself, so they can exceed the number of preferences whose
  // text was logged.
  const files = ownerPrefFiles + senderPrefFiles;
  // Without logged texts only the counts can be shown: 2 owner files and 0 sender files name just
  // the owner's 2, and 0 of both renders nothing.
  if (logged === 0) {
    const injected = [
      ownerPrefFiles > 0 && `主人常驻偏好 ${ownerPrefFiles} 份`,
      senderPrefFiles > 0 && `发言人偏好 ${senderPrefFiles} 份`,
    ];
    return (
      files > 0 && (
        <p>
          {`Daemon 记录本轮注入了${injected.filter(Boolean).join('、')}；该轮随并发批次合入交付或早期日志未单独留存注入正文。`}
        </p>
      )
    );
  }
  // With 3 texts logged of 5 files the heading says "3 / 5"; when the files don't outnumber the
  // texts it says just "3".
  return (
    <>
      <h4>{`常驻偏好明细（日志留存 ${files > logged ? `${logged} / ${files}` : logged} 项）`}</h4>
      {preferences.map(({ content, title, who }, index) => {
        // The index keeps preferences with equal titles apart, and the prefix keeps them from
        // clashing with the `raw` fold.
        const key = `preference:${index}:${title}`;
        return (
          <div key={key}>
            <b>{who === 'owner' ? title : `${title} (${who})`}</b>
            <FoldText {...fold(key)} text={content} limit={PREFERENCE_LIMIT} labels={['全文 ▾', '收起 ▴']} />
          </div>
        );
      })}
    </>
  );
}
