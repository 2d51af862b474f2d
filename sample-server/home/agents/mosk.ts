/*
 * Supplies fixed files alone: it reads nothing from the scene and defines no `log`.
 */
import { type AgentTraces, program } from '../agent-traces';

/** Installed without the memory plug-in. */
export const mosk: AgentTraces = {
  id: 'mosk',
  files: () => [
    program('mosk'),
    { path: '.mosk/rules/语言.md', content: '用中文写注释。\n' },
    { path: '.mosk-cn/memory/项目.md', content: '鸦岛航线的代号是 RI。\n' },
  ],
};
