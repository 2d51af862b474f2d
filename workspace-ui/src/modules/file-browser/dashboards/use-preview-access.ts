import type { UiLocale } from '@ui-base/language/ui-language';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import type { BrowserTree } from '@workspace-ui/components/directory-tree/use-browser-tree';
import type { LocaleCopyOverrides } from '@workspace-ui/i18n/locale-copy';
import type { DashboardKind } from '../model/dashboard-descriptor';
import type { AclOptions } from '../permissions/acl-options';
import type { AclTexts } from '../permissions/acl-texts';
import { useResourcePermissions } from '../permissions/use-resource-permissions';
import { useDashboardHint } from './use-dashboard-hint';

interface PreviewAccessOptions {
  dashboardKinds?: readonly DashboardKind[];
  refreshGeneration: number;
  requestOptions?: RequestOptions;
  acl?: boolean | AclOptions;
  readOnly?: boolean;
  locale?: UiLocale;
  aclLabels?: LocaleCopyOverrides<AclTexts> | null;
  refresh(): unknown;
}

/** Gathers what decides how the selected node may be shown: its listed access, its tags and its permissions. */
export function usePreviewAccess(
  selectedUri: string | null | undefined,
  tree: Pick<BrowserTree, 'accessOf' | 'resourceTypeOf' | 'identifyUri' | 'metadataRows'>,
  options: PreviewAccessOptions,
) {
  const { dashboardKinds, refreshGeneration, requestOptions, acl, readOnly, locale, aclLabels, refresh } =
    options;
  const uri = selectedUri || undefined;
  const blocked = uri ? tree.accessOf(uri) : undefined;
  const resourceType = uri ? tree.resourceTypeOf(uri) : 'file';
  const dashboardHint = useDashboardHint({
    uri: blocked ? undefined : uri,
    rows: tree.metadataRows,
    dashboardKinds,
    resourceType,
    generation: refreshGeneration,
    requestOptions,
  });

  const wikiDashboardRequiresWrite = typeof acl === 'object' ? acl.wikiDashboardRequiresWrite : undefined;
  const guardedWikiUri = [dashboardHint.canonicalUri, uri].find(
    (candidate) => candidate && wikiDashboardRequiresWrite?.(tree.identifyUri(candidate)),
  );
  const permissions = useResourcePermissions({
    uri: guardedWikiUri ? tree.identifyUri(guardedWikiUri) : uri,
    acl,
    readOnly,
    locale,
    labels: aclLabels,
    requestOptions,
    refreshGeneration,
    refresh,
  });
  return { blocked, resourceType, dashboardHint, wikiDashboardRequiresWrite, guardedWikiUri, permissions };
}
