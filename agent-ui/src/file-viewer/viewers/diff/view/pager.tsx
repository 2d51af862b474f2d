import { Button } from '@ui-base/controls/primitives/button';
import type { Paging } from './diff-pages';
import { useDiffSkin } from './diff-skin';

export function Pager({ paging, onNavigate }: { paging: Paging<unknown>; onNavigate(offset: number): void }) {
  const { block, labels } = useDiffSkin();
  const { index, starts } = paging;
  if (starts.length < 2) return null;
  return (
    <div className={`${block}__paging`}>
      <Button size="small" disabled={index === 0} onClick={() => onNavigate(starts[index - 1]!)}>
        {labels.previous}
      </Button>
      <span>
        {index + 1}/{starts.length}
      </span>
      <Button
        size="small"
        disabled={index === starts.length - 1}
        onClick={() => onNavigate(starts[index + 1]!)}
      >
        {labels.more}
      </Button>
    </div>
  );
}
