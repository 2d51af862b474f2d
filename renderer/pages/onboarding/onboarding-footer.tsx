import type { AppCopy } from '@renderer/language/app-copy';
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { Button } from 'antd';
import type { OnboardingStep } from './onboarding-step';

interface OnboardingFooterProps {
  language: InterfaceLanguage;
  copy: AppCopy;
  step: OnboardingStep;
  /** True when a server is connected and there is something to import. */
  canImport: boolean;
  hasSelectedImports: boolean;
  onSelectStep: (step: OnboardingStep) => void;
  onComplete: () => void;
  onImport: () => void;
}

export function OnboardingFooter({
  language,
  copy,
  step,
  canImport,
  hasSelectedImports,
  onSelectStep,
  onComplete,
  onImport,
}: OnboardingFooterProps) {
  const text = textIn(language);
  const back = (to: OnboardingStep) => (
    <Button type="text" onClick={() => onSelectStep(to)}>
      ← {copy.backBtn}
    </Button>
  );
  const skip = (label: string) => <Button onClick={onComplete}>{label}</Button>;
  const next = (mark: string, label: string, action: () => void) => (
    <Button type="primary" data-action={mark} onClick={action}>
      {label}
    </Button>
  );
  const enter = `${copy.enterWorkspace} →`;

  return (
    <footer className="kx-onboarding__footer">
      <div>
        {step === 1 && (
          <Button data-action="onboarding-skip-connect" onClick={() => onSelectStep(2)}>
            {text('跳过 →', 'Skip →')}
          </Button>
        )}
        {step === 2 && (
          <>
            {back(1)}
            {skip(copy.skipToWorkspace)}
            {canImport
              ? next('onboarding-step2-next', text('下一步：导入记忆 →', 'Next: Import Memories →'), () =>
                  onSelectStep(3),
                )
              : next('onboarding-step2-next', enter, onComplete)}
          </>
        )}
        {step === 3 && (
          <>
            {back(2)}
            {skip(text('跳过', 'Skip'))}
            {hasSelectedImports
              ? next('onboarding-finish', text('导入并进入工作台 →', 'Import & Open Workspace →'), onImport)
              : next('onboarding-finish', enter, onComplete)}
          </>
        )}
      </div>
    </footer>
  );
}
