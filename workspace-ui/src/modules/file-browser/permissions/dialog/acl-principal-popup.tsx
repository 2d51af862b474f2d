import { Button } from '@ui-base/controls/primitives/button';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { Checkbox } from '@workspace-ui/components/checkbox/checkbox';
import { DashboardState } from '@workspace-ui/components/dashboard-state/dashboard-state';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import type { AclEntry, AclLevel } from '@workspace-ui/server/acl-report';
import { useState } from 'react';
import type { AclOptions, PrincipalType } from '../acl-options';
import type { AclTexts } from '../acl-texts';
import { AclLevelMenu, AclPrincipalAvatar } from './acl-entry-row';
import { filterPrincipalCandidates, principalName } from './principals';
import { usePrincipalDirectory } from './use-principal-directory';

export interface PrincipalChoiceProps {
  types: readonly PrincipalType[];
  /** The principals that can't be added because they have a grant. */
  existing: readonly string[];
  text: AclTexts;
  requestOptions: RequestOptions;
  listPrincipals?: AclOptions['listPrincipals'];
  onAdd(entries: AclEntry[]): void;
}

const TYPE_NAMES = { user: 'User', group: 'Group' };

/** The candidates for a new grant. The choice lives as long as the popup. */
export function AclPrincipalPopup(props: PrincipalChoiceProps & { keyword: string; onCancel(): void }) {
  const { types, existing, text, keyword, requestOptions, listPrincipals, onAdd, onCancel } = props;
  const [chosenType, setType] = useState<PrincipalType>();
  const type = types.find((supported) => supported === chosenType) ?? types[0]!;
  const { principals, hasMore, loading, error, loadNext } = usePrincipalDirectory(
    type,
    keyword,
    requestOptions,
    listPrincipals,
  );
  const candidates = filterPrincipalCandidates({ type, keyword }, principals, existing, text);

  const [levels, setLevels] = useState<ReadonlyMap<string, AclLevel>>(new Map());
  const select = (principal: string, level: AclLevel | undefined) => {
    const next = new Map(levels);
    if (level) next.set(principal, level);
    else next.delete(principal);
    setLevels(next);
  };
  const additions = [...levels]
    .filter(([principal]) => !existing.includes(principal))
    .map(([principal, level]) => ({ principal, level }));
  const nobody = type === 'group' ? text.emptyGroups : text.empty;

  return (
    <>
      <div className="kx-file-browser-acl__types">
        {types.map((option) => (
          <Button
            key={option}
            variant="text"
            size="small"
            aria-pressed={option === type}
            onClick={() => setType(option)}
          >
            {TYPE_NAMES[option]}
          </Button>
        ))}
      </div>
      <div className="kx-file-browser-acl__candidates" aria-busy={loading}>
        {candidates.map((principal) => (
          <div key={principal} className="kx-file-browser-acl__candidate">
            <Checkbox
              checked={levels.has(principal)}
              onChange={(checked) => select(principal, checked ? 'read' : undefined)}
            >
              <AclPrincipalAvatar principal={principal} />
              {principalName(principal, text)}
            </Checkbox>
            <AclLevelMenu
              principal={principal}
              level={levels.get(principal) ?? 'read'}
              text={text}
              onChoose={(level) => select(principal, level)}
            />
          </div>
        ))}
        {(error || (!candidates.length && !hasMore)) && (
          <DashboardState
            state={{ loading, error, onRetry: loadNext }}
            text={{ ...text, failed: text.principalsFailed }}
            skeletonRows={3}
            errorSize="inline-card"
          >
            <EmptyState
              size="compact"
              illustration={keyword.trim() ? 'search' : 'people'}
              title={keyword.trim() ? text.noMatches : nobody}
            />
          </DashboardState>
        )}
        {hasMore && !error && (
          <Button variant="text" className="kx-file-browser-acl__more" loading={loading} onClick={loadNext}>
            {text.loadMore}
          </Button>
        )}
      </div>
      <footer className="kx-file-browser-acl__actions">
        <Button variant="text" onClick={onCancel}>
          {text.cancel}
        </Button>
        <Button variant="primary" disabled={!additions.length} onClick={() => onAdd(additions)}>
          {text.add}
        </Button>
      </footer>
    </>
  );
}
