export const SSH_PORT = 22;

/** Formats an address as on the ssh command line, omitting default values. */
export function sshAddress({ host, port, user }: { host: string; port?: number; user?: string }): string {
  return (user ? `${user}@` : '') + host + (port && port !== SSH_PORT ? `:${port}` : '');
}
