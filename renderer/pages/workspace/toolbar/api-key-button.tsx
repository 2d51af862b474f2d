import { CheckIcon, CopyIcon, EyeIcon, EyeOffIcon, KeyIcon } from '@renderer/components/icons/line-icons';
import { textIn } from '@renderer/language/pick-text';
import type { WorkspaceSnapshot } from '@shared/connections';
import type { InterfaceLanguage } from '@shared/preferences';
import { Popover } from '@ui-base/controls/floating/popover';
import { Button } from 'antd';
import { userIdOf } from './account-summary';
import { useApiKey } from './use-api-key';

interface ApiKeyButtonProps {
  snapshot: WorkspaceSnapshot;
  language: InterfaceLanguage;
  isOpen: boolean;
  onOpenChange(isOpen: boolean): void;
}

/** The mask has a fixed length, so that it doesn't reveal the key's. */
const MASK = '*'.repeat(19);

/** Opens the card that reveals or copies the connection's key. Remount it when that key changes. */
export function ApiKeyButton({ snapshot, language, isOpen, onOpenChange }: ApiKeyButtonProps) {
  const text = textIn(language);
  const { revealedKey, running, error, copied, reveal, hide, copy } = useApiKey(language);

  const card = (
    <section className="kx-api-key-card">
      <h2>API Key</h2>
      <dl>
        <dt>User ID</dt>
        <dd>{userIdOf(snapshot)}</dd>
        {snapshot.baseUrl && (
          <>
            <dt>{text('服务地址', 'Server URL')}</dt>
            <dd>{snapshot.baseUrl}</dd>
          </>
        )}
        <dt>API Key</dt>
        <dd>
          {revealedKey ?? MASK}
          <Button
            size="small"
            type="text"
            aria-label={
              revealedKey ? text('隐藏 API Key', 'Hide API Key') : text('显示 API Key', 'Show API Key')
            }
            icon={revealedKey ? <EyeOffIcon size={14} /> : <EyeIcon size={14} />}
            loading={running === 'reveal'}
            disabled={running === 'copy'}
            onClick={revealedKey ? hide : reveal}
          />
        </dd>
      </dl>
      {error && <p role="alert">{error}</p>}
      <Button
        size="small"
        type="primary"
        icon={copied ? <CheckIcon size={14} /> : <CopyIcon size={14} />}
        loading={running === 'copy'}
        disabled={running === 'reveal'}
        onClick={copy}
      >
        {copied ? text('已复制', 'Copied') : text('复制 API Key', 'Copy API Key')}
      </Button>
    </section>
  );

  return (
    <Popover
      trigger="click"
      placement="bottom"
      alignment="end"
      className="kx-toolbar-popover"
      ariaLabel="API Key"
      content={card}
      open={isOpen}
      onOpenChange={(open) => {
        onOpenChange(open);
        hide();
      }}
    >
      <Button type="text" aria-label="API Key" data-action="workspace-api-key" icon={<KeyIcon size={15} />}>
        API Key
      </Button>
    </Popover>
  );
}
