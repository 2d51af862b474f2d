import './onboarding-wizard.css';
import { unknownReason } from '@renderer/agent-model/held-assets';
import { useNotices } from '@renderer/components/actions/notices';
import { activeRemoteMachine } from '@renderer/components/machines/machine-entry';
import { activeProfile } from '@renderer/connections/active-profile';
import type { OnboardingWizardProps } from '@renderer/pages/page-props';
import type { ActionOutcome } from '@renderer/state/action-outcome';
import { useEffect, useRef, useState } from 'react';
import { ConnectAgentsStep } from './connect-agents-step';
import { ConnectionStep } from './connection-step';
import { ImportMemoriesStep } from './import-memories-step';
import { OnboardingFooter } from './onboarding-footer';
import { OnboardingSidebar } from './onboarding-sidebar';
import { initialOnboardingStep, type OnboardingStep } from './onboarding-step';
import { useAgentConnection } from './use-agent-connection';
import { useConnectionStep } from './use-connection-step';
import { useMemoryImport } from './use-memory-import';

/** The first-run wizard: connects a server and its agents, and imports memories. */
export function OnboardingWizard(props: OnboardingWizardProps) {
  const { agentBatch, agents, copy, credentialsState, loadingAgents, preferences, startAtConnect } = props;
  const { listFailures, machinesState } = props;
  const { language } = preferences;
  const { notifyFailure } = useNotices();
  const [step, setStep] = useState(() => initialOnboardingStep(credentialsState, startAtConnect));
  const [feedback, setFeedback] = useState<ActionOutcome>();

  const connection = useConnectionStep(props, {
    onFeedback: setFeedback,
    // Don't move a user back who has already advanced.
    onConnected: () => setStep((now) => (now === 1 ? 2 : now)),
  });
  const agentConnection = useAgentConnection(props, { isShown: step === 2, onFeedback: setFeedback });
  const memoryImport = useMemoryImport(props);

  // The control that led to a step often unmounts with the previous one, so move the focus to the new step.
  const main = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs on each step change
  useEffect(() => {
    if (document.activeElement === document.body) main.current?.focus();
  }, [step]);

  const connected = credentialsState.activeMode !== 'none';
  const selectStep = (next: OnboardingStep) => {
    if (next === 3) setFeedback(undefined);
    setStep(next);
  };
  const openExternal = (url: string) => notifyFailure(props.onOpenExternal(url));

  return (
    <div className="kx-onboarding">
      <OnboardingSidebar
        copy={copy}
        currentVersion={props.currentVersion}
        connected={connected}
        platform={props.platform}
        remoteName={activeRemoteMachine(machinesState)?.name}
        preferences={preferences}
        step={step}
        updaterState={props.updaterState}
        onDownloadUpdate={props.onDownloadUpdate}
        onInstallUpdate={props.onInstallUpdate}
        onSelectStep={selectStep}
        onUpdatePreferences={(patch) => notifyFailure(props.onUpdatePreferences(patch))}
      />
      <div data-drag-region="onboarding-topbar" aria-hidden />
      <main key={step} ref={main} tabIndex={-1}>
        <div className="kx-onboarding__step">
          {step === 1 && (
            <ConnectionStep
              {...connection}
              {...{ language, copy, credentialsState, feedback }}
              activeProfile={activeProfile(credentialsState)}
              onContinueConnected={() => selectStep(2)}
              onOpenExternal={openExternal}
            />
          )}
          {step === 2 && (
            <ConnectAgentsStep
              {...agentConnection}
              {...{ language, copy, agents, loadingAgents, machinesState, agentBatch, feedback }}
              failure={listFailures.agents}
              onCancelAgentBatch={() => notifyFailure(props.onCancelAgentBatch())}
            />
          )}
          {step === 3 && (
            <ImportMemoriesStep
              {...memoryImport.view}
              {...{ language, agents, machinesState }}
              failure={listFailures.memories ?? unknownReason(props.memories)}
              isLoading={props.loadingMemories}
            />
          )}
          <OnboardingFooter
            {...{ language, copy, step }}
            canImport={connected && memoryImport.hasPendingImports}
            hasSelectedImports={memoryImport.hasSelectedImports}
            onSelectStep={selectStep}
            onComplete={() => notifyFailure(props.onComplete())}
            onImport={() => notifyFailure(props.onStartBackgroundImport(memoryImport.request))}
          />
        </div>
      </main>
    </div>
  );
}
