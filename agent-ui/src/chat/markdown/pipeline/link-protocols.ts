const DEFAULT_PROTOCOLS = ['http', 'https', 'mailto', 'tel'];
const FORBIDDEN_PROTOCOLS = ['javascript', 'vbscript', 'data'];

export function resolveLinkProtocols(extra: readonly string[] = []): string[] {
  const added = extra
    .map((protocol) => protocol.trim().toLowerCase().replace(/:$/, ''))
    .filter((protocol) => protocol && !FORBIDDEN_PROTOCOLS.includes(protocol));
  return [...new Set([...DEFAULT_PROTOCOLS, ...added])];
}

export function isAllowedHref(href: string | undefined, extraProtocols?: readonly string[]): href is string {
  if (!href) return false;
  if (href.startsWith('/') || href.startsWith('#')) return true;
  return (
    URL.canParse(href) && resolveLinkProtocols(extraProtocols).includes(new URL(href).protocol.slice(0, -1))
  );
}
