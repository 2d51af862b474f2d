export const SSH_PORT = 22;

/** As on the command line; what is usual isn't said. */
export function sshAddress({ host, port, user }: { host: string; port?: number; user?: string }): string {
  return (user ? `${user}@` : '') + host + (port && port !== SSH_PORT ? `:${port}` : '');
}
