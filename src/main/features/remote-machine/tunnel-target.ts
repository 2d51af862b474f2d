import { trimTrailingSlashes } from '@shared/slash-paths';
import { stripHostBrackets } from './ssh-client';

/** The parts of a server URL that a tunnel needs. */
export interface TunnelHttpTarget {
  protocol: string;
  remoteHost: string;
  remotePort: number;
  /** Without trailing slashes. */
  pathname: string;
}

const LOOPBACK_NAMES: Record<string, string> = {
  localhost: '127.0.0.1',
  '0.0.0.0': '127.0.0.1',
  '::': '::1',
};

export function parseTunnelHttpTarget(serverUrl: string): TunnelHttpTarget | null {
  const url = URL.canParse(serverUrl) ? new URL(serverUrl) : null;
  if (!url || !/^https?:$/.test(url.protocol)) return null;
  const host = stripHostBrackets(url.hostname.toLowerCase()).replace(/\.$/, '');
  const remotePort = Number(url.port || (url.protocol === 'https:' ? 443 : 80));
  if (remotePort < 1) return null;
  return {
    protocol: url.protocol,
    remoteHost: LOOPBACK_NAMES[host] ?? host,
    remotePort,
    pathname: trimTrailingSlashes(url.pathname),
  };
}

export function localBaseUrl({ protocol, pathname }: TunnelHttpTarget, localPort: number): string {
  return `${protocol}//127.0.0.1:${localPort}${pathname}`;
}
