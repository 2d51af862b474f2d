/** As on the command line; what is usual isn't said. */
export function sshAddress({ host, port, user }: { host: string; port?: number; user?: string }): string {
  return (user ? `${user}@` : '') + host + (port && port !== 22 ? `:${port}` : '');
}
