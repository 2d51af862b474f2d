import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { ValueStore } from '@ui-base/state/value-store';
import type { ImportItem, ReplaceDecision } from './import-run';

/** A question about addresses at which something stands already. */
export interface PlaceQuestion<Answer extends string> {
  title: string;
  uris: readonly string[];
  /** The last choice has the focus, so it should be the one that changes nothing there. */
  choices: readonly { answer: Answer; label: string; isDanger?: boolean }[];
  cancelLabel: string;
}

export interface OpenQuestion extends PlaceQuestion<string> {
  answer(given: string): void;
}

/** The question that is shown. It isn't part of a dialog, which may be closed by then. */
export const openQuestion = new ValueStore<OpenQuestion | undefined>(undefined);

let last: Promise<unknown> = Promise.resolve();

/** Asks in a dialog of its own. A second question waits for the first. */
export function askAboutPlace<Answer extends string>(
  question: PlaceQuestion<Answer>,
): Promise<Answer | 'cancel'> {
  const decision = last.then(
    () =>
      new Promise<Answer | 'cancel'>((resolve) => {
        const answer = (given: string) => {
          openQuestion.set(undefined);
          resolve(given as Answer | 'cancel');
        };
        openQuestion.set({ ...question, answer });
      }),
  );
  last = decision;
  return decision;
}

/** Asks what to do with items that would replace something. */
export function askToReplace(
  taken: readonly ImportItem[],
  language: InterfaceLanguage,
): Promise<ReplaceDecision> {
  const text = textIn(language);
  const count = taken.length;
  return askAboutPlace({
    title:
      count === 1
        ? text('目标目录已有同名内容', 'The target already has this name')
        : text(`目标目录已有 ${count} 个同名内容`, `The target already has ${count} of these names`),
    uris: taken.flatMap(({ uri }) => uri ?? []),
    choices: [
      { answer: 'replace', label: text('替换', 'Replace'), isDanger: true },
      { answer: 'leaveOut', label: text('保留已有的', 'Keep existing') },
    ],
    cancelLabel: text('取消导入', 'Cancel import'),
  });
}
