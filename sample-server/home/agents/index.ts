/*
 * Gathers the agents' trace definitions into one list, so that a caller can go through them
 * without knowing the single modules. Some modules supply two entries.
 */
import type { AgentTraces } from '../agent-traces';
import { antigravity } from './antigravity';
import { claudeCode } from './claude-code';
import { codebuddy, workbuddy } from './codebuddy';
import { codex, moskCli } from './codex';
import { copilot } from './copilot';
import { cursor } from './cursor';
import { dsh } from './dsh';
import { hermes } from './hermes';
import { hollowmere } from './hollowmere';
import { kimicode } from './kimicode';
import { mosk } from './mosk';
import { opencode } from './opencode';
import { openclaw, pi } from './pi';
import { qoder } from './qoder';
import { shared } from './shared';
import { zcode } from './zcode';

/**
 * Importing an agent isn't enough; it takes part through its entry here. Names run alphabetically,
 * with `shared` last.
 */
export const AGENTS: AgentTraces[] = [
  antigravity,
  claudeCode,
  codebuddy,
  codex,
  copilot,
  cursor,
  dsh,
  hermes,
  hollowmere,
  kimicode,
  mosk,
  moskCli,
  openclaw,
  opencode,
  pi,
  qoder,
  workbuddy,
  zcode,
  shared,
];
