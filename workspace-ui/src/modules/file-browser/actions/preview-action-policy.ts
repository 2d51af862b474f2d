/*
 * Decides from the URI, the user's rights and the dashboard which actions make sense, as a flat
 * record of flags. It keeps no state and sends no request, so callers can compute it on each
 * render.
 */
import { isSystemScopeUri, trimResourceUri } from '@ui-base/resource-uri/halvet-uri';
import {
  isExperienceFile,
  isPackableUri,
  isRelationsFile,
  isSummaryFile,
} from '@workspace-ui/server/path-rules';
import type { DashboardDescriptor } from '../model/dashboard-descriptor';

export interface PreviewActionSubject {
  uri: string;
  isFile: boolean;
  rootUri: string;
  canWrite: boolean;
  canManage: boolean;
  allowSystemEdit?: boolean;
  dashboard?: DashboardDescriptor;
}

/**
 * Derived from the returned record. The menu looks its kinds up in it by name, so each menu kind
 * must stay a key there.
 */
export type PreviewActionPolicy = ReturnType<typeof previewActionPolicy>;

/** Returns which actions a node allows. */
export function previewActionPolicy(subject: PreviewActionSubject) {
  const { uri, isFile, rootUri, canWrite, canManage, allowSystemEdit = false, dashboard } = subject;
  const system = isSystemScopeUri(uri);
  const isSummary = isSummaryFile(uri);
  const isExperience = isExperienceFile(uri);
  const isWiki = dashboard?.kind === 'wiki';
  const isOwnDirectory = !isFile && !system;
  // Both sides are trimmed, so a trailing slash on one of them does not hide that they are the
  // same directory.
  const isRoot = trimResourceUri(uri) === trimResourceUri(rootUri);
  // `importPack` is `exportPack` plus the right to write.
  return {
    system,
    edit: isFile && (!system || allowSystemEdit) && !isSummary && !isExperience && canWrite,
    viewSwitch: !system || isFile,
    copyContent: !system || isFile,
    download: isFile,
    history: !system && (isExperience || (isWiki && !isSummary && !isRelationsFile(uri))),
    fileHistory: isExperience,
    versionedFile: isWiki && isFile && !isSummary,
    importPack: isOwnDirectory && canWrite && isPackableUri(uri),
    exportPack: isOwnDirectory && isPackableUri(uri),
    delete: isFile && !system && !isSummary && !isRoot && canManage,
    configure: isOwnDirectory && isWiki && dashboard.isRoot,
  };
}
