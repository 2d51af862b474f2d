import type { HookState } from '../session-parse-input';
import { buildSessionStartInfo, hasQuorindaleContext, isSessionStartKxContext } from './injected-context';
import type { SessionDraft } from './session-draft';
import { createTurnWorkflow } from './session-turns';

/** Reads a user message in which the host wrapped the prompt in its own text and the injected context. */
export function readHostWrappedMessage(
  draft: SessionDraft,
  text: string,
  prompt: string,
  hookState: HookState | null,
): void {
  const hasContext = hasQuorindaleContext(text);
  if (!prompt) {
    if (hasContext) draft.takeContext(text);
    return;
  }
  const isStart = hasContext && !draft.sessionStart && isSessionStartKxContext(text);
  if (isStart) draft.sessionStart = buildSessionStartInfo(text, draft.updatedAt);
  const turn = createTurnWorkflow({ hookState, ...draft.turnStart(prompt) });
  draft.startTurn(turn, { context: hasContext && !isStart ? text : '' });
}
