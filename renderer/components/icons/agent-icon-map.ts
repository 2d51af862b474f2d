import { AGENTS, isKnownAgent } from '@shared/agents';

const images = import.meta.glob<string>('./agents/*.svg', {
  eager: true,
  query: '?inline',
  import: 'default',
});

const marks = Object.entries(AGENTS).flatMap(([agentId, { mark }]) =>
  mark === 'product-logo' ? [] : [{ agentId, ...mark }],
);

/** The image source of each agent's logo, by agent id. */
export const AgentIconMap: ReadonlyMap<string, string> = new Map(
  marks.map(({ agentId, image }) => [agentId, images[`./agents/${image}.svg`]!]),
);

/** These logos are black, and are inverted in the dark theme. */
export const MonochromeAgentIcons: ReadonlySet<string> = new Set(
  marks.filter(({ isBlack }) => isBlack).map(({ agentId }) => agentId),
);

export const hasProductLogo = (agentId: string): boolean =>
  isKnownAgent(agentId) && AGENTS[agentId].mark === 'product-logo';
