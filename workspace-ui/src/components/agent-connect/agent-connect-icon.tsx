import { ConnectAgentIcon } from '@workspace-ui/icons/interface-icons';
import { type CSSProperties, useState } from 'react';
import type { AgentConnectIconAsset } from './catalog/agent-connect-catalog';
import { ApiGlyph, CliGlyph, McpGlyph, SdkGlyph } from './glyphs';

interface AgentConnectIconProps {
  asset: AgentConnectIconAsset;
  /** The documentation site's folder of agent guides. */
  docsBase: string;
  className: string;
}

const agentConnectBuiltinIcons = new Map([
  ['mcp.svg', McpGlyph],
  ['cli.svg', CliGlyph],
  ['api.svg', ApiGlyph],
  ['sdk.svg', SdkGlyph],
]);

/** Draws a built-in glyph, or a picture from the documentation site in its own or the text's colour. */
export function AgentConnectIcon({
  asset: { file, monochrome },
  docsBase,
  className,
}: AgentConnectIconProps) {
  // The catalog's format allows only file names that need no escaping here.
  const url = `${docsBase}/image/agent-connect/${file}`;
  if (!monochrome) return <Picture key={url} url={url} className={className} />;
  const Glyph = agentConnectBuiltinIcons.get(file);
  if (Glyph) return <Glyph className={className} aria-hidden="true" focusable="false" />;
  return (
    <span
      className={`${className} kx-agent-connect__icon-mask`}
      aria-hidden="true"
      data-icon-file={file}
      style={{ '--kx-ui-agent-connect-remote-mask': `url("${url}")` } as CSSProperties}
    />
  );
}

/** Falls back to a generic icon, since the built-in catalog is shown exactly when the site is unreachable. */
function Picture({ url, className }: { url: string; className: string }) {
  const [hasFailed, setFailed] = useState(false);
  if (hasFailed) return <ConnectAgentIcon className={className} />;
  return (
    <img
      className={className}
      src={url}
      alt=""
      decoding="async"
      referrerPolicy="no-referrer"
      onError={() => setFailed(true)}
    />
  );
}
