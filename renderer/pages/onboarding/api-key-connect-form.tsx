/*
 * Draws the API key tab: an offer to import a detected configuration, the address and key fields,
 * a foldable part with further values, and the buttons to test or connect. The fields are
 * controlled: what is typed goes up through callbacks and comes back as props, so the form holds
 * no values itself. Testing and importing run from their own click handlers, while connecting goes
 * through the form's submit event.
 */
import { ApiKeyFields } from '@renderer/components/connection-forms/api-key-fields';
import { ChevronIcon } from '@renderer/components/icons/line-icons';
import type { AppCopy } from '@renderer/language/app-copy';
import { textIn } from '@renderer/language/pick-text';
import type { ActionOutcome } from '@renderer/state/action-outcome';
import type { CredentialsState, ProfileSummary } from '@shared/connections';
import { LOCAL_MACHINE_ID } from '@shared/machines';
import type { InterfaceLanguage } from '@shared/preferences';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { FormField } from '@workspace-ui/components/fields/form-field';
import { Button, Input } from 'antd';
import { Notice } from './notice';
import type { useConnectionStep } from './use-connection-step';

/**
 * The connection hook's result plus what the page supplies. The step and this form share the type,
 * so the step can spread its own props straight in.
 */
export interface ConnectionStepProps extends ReturnType<typeof useConnectionStep> {
  language: InterfaceLanguage;
  copy: AppCopy;
  credentialsState: CredentialsState;
  activeProfile: ProfileSummary | undefined;
  feedback: ActionOutcome | undefined;
  onContinueConnected: () => void;
  onOpenExternal: (url: string) => void;
}

export function ApiKeyConnectForm(props: ConnectionStepProps) {
  // button(name) gives the props for that action's button. They are spread before onClick, so the
  // click handler set here wins over one they might contain.
  const { language, copy, showAdvanced, busy, button } = props;
  const text = textIn(language);
  return (
    <form
      className="kx-connection-form"
      noValidate
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load a page, losing what was
        // typed.
        event.preventDefault();
        // Pressing Enter in a text field can submit too, so a running action is checked for here
        // and not just on the buttons.
        if (!busy) props.onApiKeySubmit();
      }}
    >
      <DetectedConfig {...props} />
      <div className="kx-form-fields">
        <ApiKeyFields
          language={language}
          page="onboarding"
          baseUrl={props.baseUrl}
          apiKey={props.apiKey}
          isKeyMissing={props.isKeyMissing}
          onChangeBaseUrl={props.onChangeBaseUrl}
          onChangeApiKey={props.onChangeApiKey}
        />
      </div>
      <button
        type="button"
        className="kx-toggle"
        aria-expanded={showAdvanced}
        onClick={props.onToggleAdvanced}
      >
        <ChevronIcon size={12} />
        {copy.advancedOptions}
        <small>{text('配置名称、Agent ID', 'Profile Name, Agent ID')}</small>
      </button>
      {showAdvanced && (
        <div className="kx-form-fields" data-columns={2}>
          <FormField id="onboarding-profile-name" label={text('配置名称', 'Profile Name')}>
            {(control) => (
              <Input
                {...control}
                size="large"
                value={props.profileName}
                placeholder={text('例如：个人自建服务', 'e.g., Personal Self-hosted')}
                onChange={(event) => props.onChangeProfileName(event.target.value)}
              />
            )}
          </FormField>
          <FormField id="onboarding-agent-id" label={text('Agent ID（可选）', 'Agent ID (optional)')}>
            {(control) => (
              <Input
                {...control}
                size="large"
                value={props.agentIdInput}
                placeholder="agent-..."
                onChange={(event) => props.onChangeAgentIdInput(event.target.value)}
              />
            )}
          </FormField>
        </div>
      )}
      <div className="kx-connect-actions">
        <Button
          size="large"
          {...button('test')}
          data-action="onboarding-test-connection"
          onClick={props.onTestApiKey}
        >
          {text('测试连接', 'Test Connection')}
        </Button>
        <Button
          size="large"
          type="primary"
          block
          htmlType="submit"
          {...button('connect')}
          data-action="onboarding-connect"
        >
          {copy.verifyAndConnect}
        </Button>
      </div>
    </form>
  );
}

function DetectedConfig({ credentialsState, language, button, onImport }: ConnectionStepProps) {
  // Null when no configuration was detected; the form then starts with its fields.
  const config = credentialsState.detectedLocalConfig;
  if (!config) return null;
  const text = textIn(language);
  const { baseUrl, machineId, machineName, remoteOriginalUrl, sourceLabel } = config;
  const origin = `${sourceLabel} · ${baseUrl}`;
  // Only the tooltip adds this part. A missing original address gives nothing, one equal to
  // baseUrl reads as an SSH tunnel, and a different one is spelled out: with original address A
  // and baseUrl B, the English tooltip ends in ' (remote A)'.
  const way = !remoteOriginalUrl
    ? ''
    : remoteOriginalUrl === baseUrl
      ? text('（SSH 隧道）', ' (SSH tunnel)')
      : text(`（远端原配置 ${remoteOriginalUrl}）`, ` (remote ${remoteOriginalUrl})`);
  return (
    <Notice
      data-section="detected-local-config"
      tone="accent"
      title={
        machineId === LOCAL_MACHINE_ID
          ? text('检测到本机已有 Quorindale 配置', 'Existing Quorindale config detected')
          : text(`检测到远端 ${machineName} 已有配置`, `Existing config detected on ${machineName}`)
      }
      note={
        <Tooltip content={origin + way}>
          <span>{origin}</span>
        </Tooltip>
      }
      action={
        <Button size="small" {...button('import')} onClick={onImport}>
          {text('一键导入', 'Import')}
        </Button>
      }
    />
  );
}
