import { StepButton } from '../../chrome/step-button';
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
      <StepButton onStep={index > 0 ? () => onChange(index - 1) : undefined}>
        {translate('json.previousRecord')}
      </StepButton>
      <span aria-live="polite">{`${index + 1} / ${count}`}</span>
      <StepButton onStep={index < count - 1 ? () => onChange(index + 1) : undefined}>
        {translate('json.nextRecord')}
      </StepButton>
    </div>
  );
}
