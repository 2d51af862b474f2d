/*
 * Draws the parts of one message. Tool results are folded first, then the parts are split into
 * runs, and each run goes to the component for its type. Text runs pass through LongText, which
 * may hand only their start to the plain or Markdown view.
 */
import './message-parts.css';
import { type PartRun, splitPartRuns } from '../model/activity-runs';
import type { HalvetBotPart } from '../model/bot-message';
import { foldToolResults } from '../model/fold-tool-results';
import { shownText } from '../model/message-text';
import { ActivityRun } from './activity-run';
import { BotMarkdownText } from './bot-markdown-text';
import { BotPart } from './bot-part';
import { LongText } from './long-text';

interface MessagePartsProps {
  parts: readonly HalvetBotPart[];
  isUser?: boolean;
  streaming?: boolean;
}

export function MessageParts({ parts, isUser = false, streaming = false }: MessagePartsProps) {
  const runs = splitPartRuns(foldToolResults(parts));
  // Runs are only ever appended, so the position is a stable key.
  const renderRun = (run: PartRun, position: number) => {
    if (run.type === 'activity') return <ActivityRun key={position} parts={run.parts} />;
    if (run.type !== 'text') return <BotPart key={position} part={run} />;
    // The format of the run wins. Without one, the text of a user is plain and other text is
    // Markdown.
    const isPlain = (run.format ?? (isUser ? 'plain' : 'markdown')) === 'plain';
    // Only the last run can still grow. The Markdown view also needs isWhole, because a start cut
    // off by LongText isn't the end that is being streamed.
    const isGrowing = streaming && position === runs.length - 1;
    return (
      <LongText key={position} text={shownText(run)}>
        {(text, isWhole) =>
          isPlain ? (
            <div className="kx-halvet-bot__text kx-halvet-bot__text--plain">{text}</div>
          ) : (
            <BotMarkdownText text={text} isUser={isUser} streaming={isGrowing && isWhole} />
          )
        }
      </LongText>
    );
  };
  return runs.map(renderRun);
}
