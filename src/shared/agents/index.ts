import type { AgentPlaces, AgentProfile } from './agent-record';
import { antigravity, antigravityPlaces } from './antigravity';
import { claudeCode, claudeCodePlaces } from './claude-code';
import { codebuddy, codebuddyPlaces } from './codebuddy';
import { codex, codexPlaces } from './codex';
import { copilot, copilotPlaces } from './copilot';
import { cursor, cursorPlaces } from './cursor';
import { dsh, dshPlaces } from './dsh';
import { dshDesktop, dshDesktopPlaces } from './dsh-desktop';
import { hermes, hermesPlaces } from './hermes';
import { hollowmere, hollowmerePlaces } from './hollowmere';
import { kimicode, kimicodePlaces } from './kimicode';
import { mosk, moskPlaces } from './mosk';
import { moskCli, moskCliPlaces } from './mosk-cli';
import { moskCn, moskCnPlaces } from './mosk-cn';
import { openclaw, openclawPlaces } from './openclaw';
import { opencode, opencodePlaces } from './opencode';
import { pi, piPlaces } from './pi';
import { qoder, qoderPlaces } from './qoder';
import { quorindaleCli, quorindaleCliPlaces } from './quorindale-cli';
import { workbuddy, workbuddyPlaces } from './workbuddy';
import { zcode, zcodePlaces } from './zcode';

export type { AgentInfo, AgentInstallResult, AgentSyncResult } from './agent-info';

/** Every agent, in the order in which they are shown. */
export const AGENTS = {
  'quorindale-cli': quorindaleCli,
  hollowmere,
  'claude-code': claudeCode,
  codex,
  antigravity,
  cursor,
  mosk,
  'mosk-cn': moskCn,
  'mosk-cli': moskCli,
  opencode,
  zcode,
  pi,
  kimicode,
  codebuddy,
  workbuddy,
  qoder,
  copilot,
  dsh,
  'dsh-desktop': dshDesktop,
  openclaw,
  hermes,
} satisfies Readonly<Record<string, AgentProfile>>;

export type AgentId = keyof typeof AGENTS;

const AGENT_PLACES: Readonly<Record<AgentId, AgentPlaces>> = {
  'quorindale-cli': quorindaleCliPlaces,
  hollowmere: hollowmerePlaces,
  'claude-code': claudeCodePlaces,
  codex: codexPlaces,
  antigravity: antigravityPlaces,
  cursor: cursorPlaces,
  mosk: moskPlaces,
  'mosk-cn': moskCnPlaces,
  'mosk-cli': moskCliPlaces,
  opencode: opencodePlaces,
  zcode: zcodePlaces,
  pi: piPlaces,
  kimicode: kimicodePlaces,
  codebuddy: codebuddyPlaces,
  workbuddy: workbuddyPlaces,
  qoder: qoderPlaces,
  copilot: copilotPlaces,
  dsh: dshPlaces,
  'dsh-desktop': dshDesktopPlaces,
  openclaw: openclawPlaces,
  hermes: hermesPlaces,
};

/** Logs, machines and older versions of the product may name agents that we don't know. */
export function isKnownAgent(agentId: string): agentId is AgentId {
  return Object.hasOwn(AGENTS, agentId);
}

/**
 * Returns one kind of place for each agent that has it. The page doesn't call this, so its build leaves all
 * places out.
 */
export function placesOf<Kind extends keyof AgentPlaces>(kind: Kind) {
  type Places = Exclude<AgentPlaces[Kind], string>;
  return (Object.keys(AGENTS) as AgentId[]).flatMap((agentId): [AgentId, Places][] => {
    const places = AGENT_PLACES[agentId][kind];
    return typeof places === 'string' ? [] : [[agentId, places as Places]];
  });
}
