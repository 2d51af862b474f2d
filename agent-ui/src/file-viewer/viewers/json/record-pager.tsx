import { Button } from '@ui-base/controls/primitives/button';
import type { ViewerTranslator } from '../../config/viewer-labels';

interface RecordPagerProps {
  block: string;
  index: number;
  count: number;
  translate: ViewerTranslator;
  onChange(index: number): void;
}

export function RecordPager({ block, index, count, translate, onChange }: RecordPagerProps) {
  return (
    <div className={`${block}__pager`}>
      <Button size="small" disabled={index === 0} onClick={() => onChange(index - 1)}>
        {translate('json.previousRecord')}
      </Button>
      <span aria-live="polite">{`${index + 1} / ${count}`}</span>
      <Button size="small" disabled={index === count - 1} onClick={() => onChange(index + 1)}>
        {translate('json.nextRecord')}
      </Button>
    </div>
  );
}
