import { trimTrailingSlashes } from '@shared/slash-paths';
import { isRecord } from '@shared/untyped-input';
import type { ActiveConnection } from '../active-connection';

/** The configuration that the product's command line and plug-ins share on one machine. */
export type KxCliConf = Record<string, unknown>;

/** The server that a configuration names. */
export interface ConfiguredServer {
  url: string;
  apiKey: string;
}

/** Reads JSON, or the older lines like `url = "…"  # mine`. Null when the text is neither. */
export function parseKxCliConf(text: string): KxCliConf | null {
  if (!text.trim()) return {};
  try {
    const document: unknown = JSON.parse(text);
    return isRecord(document) ? document : null;
  } catch {
    return parseLines(text);
  }
}

export function serverIn(conf: KxCliConf): ConfiguredServer {
  const firstOf = (...names: string[]) => {
    const name = names.find((each) => conf[each]);
    return name ? String(conf[name]).trim() : '';
  };
  return { url: firstOf('url', 'base_url', 'baseUrl'), apiKey: firstOf('api_key', 'apiKey', 'apikey') };
}

/**
 * Sets the server and preserves all other fields, except an agent id that belongs to the old server. Without a
 * connection the server is unchanged too.
 */
export function withConnection(conf: KxCliConf, { baseUrl, apiKey, agentId }: ActiveConnection): KxCliConf {
  const { url } = serverIn(conf);
  if (!apiKey && url) return conf;
  const { agent_id, ...others } = conf;
  return {
    ...(isSameEndpoint(url, baseUrl) ? conf : others),
    url: baseUrl,
    ...(apiKey && { api_key: apiKey }),
    ...(agentId && { agent_id: agentId }),
  };
}

export function isSameEndpoint(configured: string | undefined, active: string): boolean {
  return (
    normalizeEndpointUrl(active) !== '' && normalizeEndpointUrl(configured) === normalizeEndpointUrl(active)
  );
}

export function normalizeEndpointUrl(url = ''): string {
  return trimTrailingSlashes(url.trim()).toLowerCase();
}

function parseLines(text: string): KxCliConf | null {
  const entries = text.split('\n').flatMap((line) => {
    const [, name, value = ''] = /^\s*(\w+)\s*=\s*(.*)/.exec(line) ?? [];
    const quoted = /^(["'])(.*?)\1/.exec(value)?.[2];
    return name ? [[name.toLowerCase(), quoted ?? value.replace(/#.*/, '').trim()]] : [];
  });
  return entries.length ? Object.fromEntries(entries) : null;
}
