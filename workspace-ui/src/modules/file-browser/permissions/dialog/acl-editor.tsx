import { Button } from '@ui-base/controls/primitives/button';
import { resolveIdentity } from '@workspace-ui/client/identity';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { useRequestIdentity } from '@workspace-ui/context/provider-context';
import { useRequestState } from '@workspace-ui/context/use-request-state';
import { InfoIcon } from '@workspace-ui/icons/interface-icons';
import type { AclEntry, AclReport } from '@workspace-ui/server/acl-report';
import { useCallback } from 'react';
import type { AclOptions } from '../acl-options';
import type { AclTexts } from '../acl-texts';
import { AclEntryRow, AclLevelMenu } from './acl-entry-row';
import { AclPrincipalPicker } from './acl-principal-picker';
import { grantSource, principalName, sortByKind, userPrincipal } from './principals';

interface AclEditorProps {
  report: AclReport;
  text: AclTexts;
  options: AclOptions;
  requestOptions: RequestOptions;
  disabled: boolean;
  saving: boolean;
  autoFocus: boolean;
  onChange(entries: AclEntry[]): void;
  onRestore(): void;
}

/** The effective grants of a node, with the controls that add, change and remove them. */
export function AclEditor(props: AclEditorProps) {
  const { report, text, options, requestOptions, disabled, saving, autoFocus, onChange, onRestore } = props;
  const { supportedPrincipalTypes: types = ['user', 'group'] } = options;
  const entries = report.effective_entries;
  const administrator = userPrincipal(options.administratorUserId);
  const currentUser = useCurrentUserPrincipal(requestOptions);
  const currentUserBadge = (principal: string) => principal === currentUser && text.currentUserBadge;
  const without = (principal: string) => entries.filter((entry) => entry.principal !== principal);

  return (
    <>
      {report.acl_mode === 'restricted' && (
        <p className="kx-file-browser-acl__notice">
          <InfoIcon width={14} height={14} />
          {text.restricted}
          <Button variant="text" size="small" disabled={disabled} onClick={onRestore}>
            {text.restore}
          </Button>
        </p>
      )}
      {options.readOnly && <p className="kx-file-browser-acl__notice">{text.readOnly}</p>}
      {types.length > 0 && (
        <AclPrincipalPicker
          types={types}
          existing={[...entries.map(({ principal }) => principal), administrator ?? '']}
          text={text}
          requestOptions={requestOptions}
          listPrincipals={options.listPrincipals}
          disabled={disabled}
          autoFocus={autoFocus}
          onAdd={(added) => onChange([...entries, ...added])}
        />
      )}
      <ul className="kx-file-browser-acl__entries" aria-busy={saving}>
        {administrator ? (
          <AclEntryRow
            principal={administrator}
            name={principalName(administrator, text)}
            badges={[text.administratorBadge, currentUserBadge(administrator)]}
          />
        ) : (
          <AclEntryRow
            principal="user:administrators"
            name={text.administrator}
            source={text.administratorDescription}
          >
            <span className="kx-file-browser-acl__fixed-level">{text.manageLevel}</span>
          </AclEntryRow>
        )}
        {sortByKind(without(administrator ?? '')).map((entry) => {
          const { principal, level } = entry;
          return (
            <AclEntryRow
              key={principal}
              principal={principal}
              name={principalName(principal, text)}
              badges={[currentUserBadge(principal)]}
              source={grantSource(entry, report, text)}
            >
              <AclLevelMenu
                principal={principal}
                level={level}
                text={text}
                disabled={disabled}
                onChoose={(next) =>
                  next !== level && onChange([...without(principal), { principal, level: next }])
                }
                onRemove={() => onChange(without(principal))}
              />
            </AclEntryRow>
          );
        })}
      </ul>
    </>
  );
}

/** The host may give the user's id as an asynchronous function. */
function useCurrentUserPrincipal(requestOptions: RequestOptions): string | undefined {
  const { userId } = useRequestIdentity(requestOptions);
  const resolve = useCallback(() => resolveIdentity({ userId }), [userId]);
  return userPrincipal(useRequestState(resolve).data?.userId);
}
