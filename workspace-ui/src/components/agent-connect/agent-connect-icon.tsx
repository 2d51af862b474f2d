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
  const [failedUrl, setFailedUrl] = useState<string>();
  // The catalog's format allows only file names that need no escaping here.
  const url = `${docsBase}/image/agent-connect/${file}`;
  const Glyph = monochrome && agentConnectBuiltinIcons.get(file);
  if (Glyph) return <Glyph className={className} aria-hidden="true" focusable="false" />;
  // The built-in catalog is shown exactly when the site, which has the pictures, is unreachable.
  if (failedUrl === url) return <ConnectAgentIcon className={className} />;

  const picture = (
    <img
      className={monochrome ? undefined : className}
      hidden={monochrome}
      src={url}
      alt=""
      decoding="async"
      referrerPolicy="no-referrer"
      onError={() => setFailedUrl(url)}
    />
  );
  if (!monochrome) return picture;
  return (
    <span
      className={`${className} kx-agent-connect__icon-mask`}
      aria-hidden="true"
      data-icon-file={file}
      style={{ '--kx-ui-agent-connect-remote-mask': `url("${url}")` } as CSSProperties}
    >
      {/* A mask fails silently, so a hidden picture reports the failure. */}
      {picture}
    </span>
  );
}
