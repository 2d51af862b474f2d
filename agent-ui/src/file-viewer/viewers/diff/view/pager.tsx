/*
 * Draws buttons for the previous and the next page around a count such as 2/5, or nothing if there
 * are fewer than two pages.
 */
import { StepButton } from '../../../chrome/step-button';
import type { Paging } from './diff-pages';
import { useDiffSkin } from './diff-skin';

export function Pager({ paging, onNavigate }: { paging: Paging<unknown>; onNavigate(offset: number): void }) {
  const { block, labels } = useDiffSkin();
  const { index, starts } = paging;
  if (starts.length < 2) return null;
  // On the first and last page the neighbour is undefined and its button gets no handler; offset 0
  // still gets one.
  const stepTo = (start?: number) => (start === undefined ? undefined : () => onNavigate(start));
  return (
    <div className={`${block}__paging`}>
      <StepButton onStep={stepTo(starts[index - 1])}>{labels.previous}</StepButton>
      <span>
        {index + 1}/{starts.length}
      </span>
      <StepButton onStep={stepTo(starts[index + 1])}>{labels.more}</StepButton>
    </div>
  );
}
