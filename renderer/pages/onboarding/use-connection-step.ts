import { useBusyButtons } from '@renderer/components/actions/use-busy-buttons';
import type { ResetSentNotice } from '@renderer/components/connection-forms/password-reset-request-form';
import { defaultBaseUrl, defaultLoginMethod, type LoginMethod } from '@renderer/connections/active-profile';
import { pickText } from '@renderer/language/pick-text';
import type { OnboardingWizardProps } from '@renderer/pages/page-props';
import { type ActionOutcome, type ActionResult, outcomeOf } from '@renderer/state/action-outcome';
import { useState } from 'react';

type ConnectionAction = 'import' | 'sign-in' | 'reset' | 'test' | 'connect';

interface Surroundings {
  onFeedback: (feedback?: ActionOutcome) => void;
  onConnected: () => void;
}

/** Holds the connection step's form state and runs its connection attempts. */
export function useConnectionStep(
  {
    credentialsState,
    preferences: { language },
    onApiKeyConnect,
    onEmailLogin,
    onImportLocal,
    onRequestReset,
    onTestConnection,
  }: OnboardingWizardProps,
  { onFeedback, onConnected }: Surroundings,
) {
  const [authTab, setAuthTab] = useState<LoginMethod>(() => defaultLoginMethod(credentialsState));
  const [showResetPassword, setShowResetPassword] = useState(false);
  const [rememberPassword, setRememberPassword] = useState(false);
  const [resetSent, setResetSent] = useState<ResetSentNotice>();
  const [baseUrl, setBaseUrl] = useState(() => defaultBaseUrl(credentialsState));
  const [apiKey, setApiKey] = useState('');
  const [isKeyMissing, setKeyMissing] = useState(false);
  const [profileName, setProfileName] = useState('');
  const [agentIdInput, setAgentIdInput] = useState('');
  const [showAdvanced, setShowAdvanced] = useState(false);
  const buttons = useBusyButtons<ConnectionAction>();

  const run = (action: ConnectionAction, call: () => Promise<ActionResult>, failureText?: string) => {
    onFeedback();
    setKeyMissing(false);
    return buttons.run('step', action, () => outcomeOf(call(), failureText));
  };
  const report = (outcome: ActionOutcome) => {
    if (outcome.text && !outcome.stayed) onFeedback(outcome);
  };
  const runWithKey = async (action: ConnectionAction, call: () => Promise<ActionResult>) => {
    if (!apiKey.trim()) {
      onFeedback();
      setKeyMissing(true);
      return false;
    }
    const outcome = await run(action, call);
    report(outcome);
    return outcome.ok;
  };

  return {
    authTab,
    showResetPassword,
    rememberPassword,
    resetSent,
    baseUrl,
    apiKey,
    isKeyMissing,
    profileName,
    agentIdInput,
    showAdvanced,
    busy: buttons.isBusy('step'),
    button: (action: ConnectionAction) => buttons.button('step', action),
    onChangeRememberPassword: setRememberPassword,
    onChangeBaseUrl: setBaseUrl,
    onChangeProfileName: setProfileName,
    onChangeAgentIdInput: setAgentIdInput,
    onToggleAdvanced: () => setShowAdvanced(!showAdvanced),
    onChangeApiKey: (key: string) => {
      setApiKey(key);
      setKeyMissing(false);
    },
    onSelectAuthTab: (tab: LoginMethod) => {
      setAuthTab(tab);
      setShowResetPassword(false);
      setRememberPassword(false);
      setKeyMissing(false);
      onFeedback();
    },
    onShowResetPassword: (show: boolean) => {
      setShowResetPassword(show);
      onFeedback();
    },
    onImport: async () => {
      const outcome = await run('import', onImportLocal);
      report(outcome);
      if (outcome.ok) onConnected();
    },
    onEmailSubmit: async ({ email, password }: { email: string; password: string }) => {
      const outcome = await run(
        'sign-in',
        () => onEmailLogin(email, password, { rememberPassword }),
        pickText(language, '登录失败', 'Sign-in failed'),
      );
      report(outcome);
      if (!outcome.ok) return;
      setRememberPassword(false);
      onConnected();
    },
    onResetSubmit: async ({ email }: { email: string }) => {
      const outcome = await run('reset', () => onRequestReset(email));
      if (outcome.ok) setResetSent({ email, message: outcome.text });
      else onFeedback(outcome);
    },
    onTestApiKey: () => runWithKey('test', () => onTestConnection({ apiKey, baseUrl })),
    onApiKeySubmit: async () => {
      const isConnected = await runWithKey('connect', () =>
        onApiKeyConnect({
          agentId: agentIdInput || undefined,
          apiKey,
          baseUrl,
          name: profileName || undefined,
        }),
      );
      if (isConnected) onConnected();
    },
  };
}
