/*
 * Renders an agent's avatar at a given size, from the product logo, an image or text, in that
 * order. The box carries data attributes with the agent's id and a small-size mark, for styles to
 * select by.
 */
import './agent-avatar.css';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { AgentIconMap, hasProductLogo, MonochromeAgentIcons } from './agent-icon-map';
import { ProductLogo } from './product-logo';

export interface AgentAvatarProps {
  agentId: string;
  name: string;
  /** Text for an agent without a logo. Defaults to the first letters of its name. */
  fallback?: string;
  size?: number;
  dimmed?: boolean;
  showTooltip?: boolean;
}

const AGENT_AVATAR_SMALL_SIZE = 22;
/**
 * The product logo's share of the box: at the default 38, 23.56 rounds to 24.
 */
const AGENT_AVATAR_GLYPH_RATIO = 0.62;

export function AgentAvatar({
  agentId,
  name,
  fallback,
  size = 38,
  dimmed = false,
  showTooltip = true,
}: AgentAvatarProps) {
  const image = AgentIconMap.get(agentId);
  // An empty fallback counts as none, so the first two characters of the name are used.
  const content = hasProductLogo(agentId) ? (
    <ProductLogo size={Math.round(size * AGENT_AVATAR_GLYPH_RATIO)} />
  ) : image ? (
    <img src={image} alt={name} data-monochrome={MonochromeAgentIcons.has(agentId) || undefined} />
  ) : (
    fallback || name.slice(0, 2)
  );
  const avatar = (
    <span
      className="kx-agent-avatar"
      data-agent={agentId}
      data-small={size <= AGENT_AVATAR_SMALL_SIZE || undefined}
      style={{ width: size, height: size, opacity: dimmed ? 0.72 : 1 }}
    >
      {content}
    </span>
  );
  // A blank name gets no tooltip, as it would be an empty bubble.
  return showTooltip && name.trim() ? <Tooltip content={name}>{avatar}</Tooltip> : avatar;
}
