/*
 * Renders a server URL field and an API key field whose values belong to the parent. Where there
 * is a hosted service, a preset switch stands above the URL input. Both show the same baseUrl and
 * report through the same callback, so choosing a preset fills the input in, and typing a preset's
 * exact URL selects it.
 */
import './connection-forms.css';
import { Segmented } from '@renderer/components/controls/segmented';
import {
  HAS_HOSTED_SERVICE,
  HOSTED_DEFAULT_BASE_URL,
  LOCAL_SERVER_BASE_URL,
  SUGGESTED_BASE_URL,
} from '@renderer/connections/service-url';
import { pickText } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { FormField } from '@workspace-ui/components/fields/form-field';
import { Input } from 'antd';
import { useId } from 'react';

interface ApiKeyFieldsProps {
  language: InterfaceLanguage;
  /** The page's name, which prefixes the fields' identifiers. */
  page: 'onboarding' | 'settings';
  /**
   * Compared with the preset URLs as plain text, so a custom address matches neither preset.
   */
  baseUrl: string;
  apiKey: string;
  /**
   * Set by the parent, which does the checking. It shows the error text and the red status;
   * nothing here clears it when a key is typed.
   */
  isKeyMissing?: boolean;
  onChangeBaseUrl: (baseUrl: string) => void;
  onChangeApiKey: (apiKey: string) => void;
}

/** The fields for a server URL and its API key. */
export function ApiKeyFields({
  language,
  page,
  baseUrl,
  apiKey,
  isKeyMissing = false,
  onChangeBaseUrl,
  onChangeApiKey,
}: ApiKeyFieldsProps) {
  // One generated id serves both fields through the suffixes -url and -key, so that two copies of
  // the form on a page don't share ids.
  const id = useId();
  const urlLabel = pickText(language, '服务地址', 'Server URL');
  // The page also prefixes the data-field values, as in settings-base-url, so renaming a page
  // changes those too.
  const size = page === 'onboarding' ? 'large' : undefined;
  return (
    <>
      <FormField id={`${id}-url`} label={urlLabel}>
        {(control) => (
          <>
            {HAS_HOSTED_SERVICE && (
              <Segmented
                block
                aria-label={urlLabel}
                className="kx-server-presets"
                options={[
                  {
                    value: HOSTED_DEFAULT_BASE_URL,
                    label: pickText(language, 'Grastow托管', 'Grastow Cloud'),
                  },
                  { value: LOCAL_SERVER_BASE_URL, label: pickText(language, '本机服务', 'Local Server') },
                ]}
                value={baseUrl}
                onChange={onChangeBaseUrl}
              />
            )}
            <Input
              {...control}
              className="kx-mono-input"
              size={size}
              value={baseUrl}
              placeholder={SUGGESTED_BASE_URL}
              data-field={`${page}-base-url`}
              onChange={(event) => onChangeBaseUrl(event.target.value)}
            />
          </>
        )}
      </FormField>
      <FormField
        id={`${id}-key`}
        label="API Key"
        error={isKeyMissing && pickText(language, '请输入 API Key', 'Please enter an API Key')}
      >
        {(control) => (
          <Input.Password
            {...control}
            className="kx-mono-input"
            size={size}
            value={apiKey}
            status={isKeyMissing ? 'error' : undefined}
            placeholder="kx-..."
            autoComplete="off"
            data-field={`${page}-api-key`}
            onChange={(event) => onChangeApiKey(event.target.value)}
          />
        )}
      </FormField>
    </>
  );
}
