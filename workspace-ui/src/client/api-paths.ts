import { KxClientError } from './kx-client-error';

/** Every fixed route of the server. */
export const ApiPaths = {
  health: '/health',
  systemStatus: '/api/v1/system/status',
  acl: '/api/v1/acl',
  resources: '/api/v1/resources',
  skills: '/api/v1/skills',
  fsLs: '/api/v1/fs/ls',
  fsAttrs: '/api/v1/fs/attrs',
  compile: '/api/v1/compile',
  compileCreate: '/api/v1/compile/create',
  compileConfigs: '/api/v1/compile/configs',
  compileConfig: '/api/v1/compile/config',
  compileConfigUpdate: '/api/v1/compile/config/update',
  snapshotLog: '/api/v1/snapshot/log',
  snapshotCommit: '/api/v1/snapshot/commit',
  snapshotVersions: '/api/v1/snapshot/versions',
  snapshotShow: '/api/v1/snapshot/show',
  snapshotDiff: '/api/v1/snapshot/diff',
  snapshotRestore: '/api/v1/snapshot/restore',
  resourceTempUpload: '/api/v1/resources/temp_upload',
  packImport: '/api/v1/pack/import',
  packExport: '/api/v1/pack/export',
  packBackup: '/api/v1/pack/backup',
  packRestore: '/api/v1/pack/restore',
  experienceTrajectories: '/api/v1/agent-evolution/experiences/trajectories',
  experienceOutcomes: '/api/v1/agent-evolution/experiences/outcomes',
  fsStat: '/api/v1/fs/stat',
  fsTree: '/api/v1/fs/tree',
  fsMkdir: '/api/v1/fs/mkdir',
  fsMv: '/api/v1/fs/mv',
  fsCp: '/api/v1/fs/cp',
  fsRm: '/api/v1/fs',
  contentRead: '/api/v1/content/read',
  contentAbstract: '/api/v1/content/abstract',
  contentOverview: '/api/v1/content/overview',
  contentDownload: '/api/v1/content/download',
  contentWrite: '/api/v1/content/write',
  contentReindex: '/api/v1/content/reindex',
  searchGlob: '/api/v1/search/glob',
  searchFind: '/api/v1/search/find',
  searchQuery: '/api/v1/search/search',
  searchGrep: '/api/v1/search/grep',
  sessions: '/api/v1/sessions',
  privacyScan: '/api/v1/privacy-configs/scan',
  tasks: '/api/v1/tasks',
  botChat: '/bot/v1/chat',
  botChatStream: '/bot/v1/chat/stream',
} as const;

const session = (id: string) => `${ApiPaths.sessions}/${segment(id)}`;
const sessionMessages = (id: string) => `${session(id)}/messages`;
const task = (id: string) => `${ApiPaths.tasks}/${segment(id)}`;

/** The routes that carry an id. */
export const ApiPathBuilders = {
  accountUsers: (id: string) => `/api/v1/admin/accounts/${segment(id)}/users`,
  accountGroups: (id: string) => `/api/v1/admin/accounts/${segment(id)}/groups`,
  session,
  sessionMessages,
  sessionMessagesBatch: (id: string) => `${sessionMessages(id)}/batch`,
  sessionCommit: (id: string) => `${session(id)}/commit`,
  sessionContext: (id: string) => `${session(id)}/context`,
  sessionConfig: (id: string) => `${session(id)}/config`,
  sessionArchive: (id: string, archiveId: string) => `${session(id)}/archives/${segment(archiveId)}`,
  botInterrupt: (id: string) => `/bot/v1/sessions/${segment(id)}/interrupt`,
  botSteer: (id: string) => `/bot/v1/sessions/${segment(id)}/steer`,
  privacyFields: (category: string, target: string) =>
    `/api/v1/privacy-configs/${segment(category)}/${segment(target)}/fields`,
  task,
  taskCancel: (id: string) => `${task(id)}/cancel`,
} as const;

/** Rejects an empty id, "." and "..", which would change the route and could delete more than intended. */
function segment(id: string): string {
  if (id !== '' && id !== '.' && id !== '..') return encodeURIComponent(id);
  throw new KxClientError({ code: 'INVALID_REQUEST', isHarmless: true, message: `Not an id: "${id}"` });
}
