/*
 * Lists fixed files that depend on neither sessions nor scene, so there is no `log`.
 */
import { type AgentTraces, program } from '../agent-traces';
import { skillFile } from '../skill-file';

/** Files that belong to no single agent: shared skills, the product's own tool and SSH hosts. */
export const shared: AgentTraces = {
  id: 'shared',
  // Both links have the same target, so one copy of the skill is reachable from two folders. The
  // SSH entry alone carries `secret`.
  files: () => [
    program('kx'),
    { path: '.quorindale/memories/setup.md', content: '这台机器用于 payments-api 的开发。\n' },
    skillFile('.agents/skills', 'release-train'),
    { path: '.cursor/skills/pdf-tables', linkTo: '.claude/skills/pdf-tables' },
    { path: '.config/opencode/skills/pdf-tables', linkTo: '.claude/skills/pdf-tables' },
    {
      path: '.ssh/config',
      secret: true,
      content:
        'Host staging\n  HostName staging.skerryway.example\n  User deploy\n  IdentityFile ~/.ssh/id_ed25519\n\n' +
        'Host pier-1\n  HostName 10.20.1.10\n  Port 2222\n  User crew\n\n' +
        'Host *\n  ServerAliveInterval 30\n',
    },
  ],
};
