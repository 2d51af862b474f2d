import { CardRow } from '@renderer/components/cards/card';
import { connectionRowModel, keyUpdateHint } from '@renderer/connections/connection-row-model';
import type { CredentialsState, ProfileSummary, WorkspaceSnapshot } from '@shared/connections';
import type { InterfaceLanguage } from '@shared/preferences';
import { ConnectionButtons, type ConnectionRowActions } from './connection-buttons';
import { ConnectionTags } from './connection-tags';

export interface ConnectionsListProps extends ConnectionRowActions {
  language: InterfaceLanguage;
  credentialsState: CredentialsState;
  snapshot: WorkspaceSnapshot;
  /** The active machine's name, unless it is the local one. */
  activeRemoteName: string | undefined;
}

export function ConnectionRow(props: ConnectionsListProps & { profile: ProfileSummary }) {
  const { profile, credentialsState, snapshot, language } = props;
  const model = connectionRowModel(profile, credentialsState, snapshot, language);
  const { id, kind, baseUrl, maskedApiKey } = profile;
  return (
    <CardRow
      data-connection-id={id}
      data-connection-kind={kind}
      data-connection-active={model.isActive}
      chosen={model.isActive}
      title={model.displayName}
      tags={<ConnectionTags {...{ profile, model, language }} />}
      note={
        <>
          {kind === 'email' ? (
            <span lang="zh-CN">{['云端工作台', model.library].filter(Boolean).join(' · ')}</span>
          ) : (
            <code>{[baseUrl, maskedApiKey].filter(Boolean).join(' · ')}</code>
          )}
          {model.need === 'key' && (
            <>
              <br />
              {keyUpdateHint(profile, language)}
            </>
          )}
        </>
      }
      actions={<ConnectionButtons {...props} model={model} />}
    />
  );
}
