import type { RemoteMachine } from '@shared/machines';
import { DEFAULT_SSH_PORT } from './machine-input';
import { stripHostBrackets } from './ssh-client';
import { openSshTunnel } from './ssh-tunnel';

export interface TunnelOptions {
  /** Replaces a live tunnel by a new one. */
  forceReconnect?: boolean;
  /** The local port that failed. A tunnel that has already replaced it is not restarted. */
  failedPort?: number;
  timeoutMs?: number;
}

export type TunnelResult = { ok: true; localPort: number } | { ok: false; error: string };

interface TunnelEntry {
  machineId: string;
  started: Promise<TunnelResult>;
  /** Absent while the tunnel starts. */
  localPort?: number;
  close(): void;
}

const DEFAULT_TIMEOUT_MS = 10_000;

/** Manages SSH tunnels to servers that only the remote machines can reach. */
export class RemoteTunnelManager {
  #tunnels = new Map<string, TunnelEntry>();

  /** Returns the tunnel to a server, starting it if needed. Concurrent callers share one start. */
  ensureTunnel(
    machine: RemoteMachine,
    remoteHost: string,
    remotePort: number,
    options: TunnelOptions = {},
  ): Promise<TunnelResult> {
    const key = tunnelKey(machine, remoteHost, remotePort);
    const current = this.#tunnels.get(key);
    if (current && !mustReplace(current, options)) return current.started;
    this.#close(key);

    const closed = new AbortController();
    const remote = { host: remoteHost, port: remotePort };
    const opening = openSshTunnel(machine, remote, options.timeoutMs ?? DEFAULT_TIMEOUT_MS, closed.signal);
    const entry: TunnelEntry = {
      machineId: machine.id,
      close: () => closed.abort(),
      started: opening.then((tunnel) => {
        if (!tunnel.ok) {
          this.#forget(key, entry);
          return tunnel;
        }
        const { localPort } = tunnel;
        entry.localPort = localPort;
        return { ok: true, localPort };
      }),
    };
    this.#tunnels.set(key, entry);
    return entry.started;
  }

  closeTunnel(machine: RemoteMachine, remoteHost: string, remotePort: number): void {
    this.#close(tunnelKey(machine, remoteHost, remotePort));
  }

  closeTunnelsForMachine(machineId: string): void {
    for (const [key, tunnel] of this.#tunnels) if (tunnel.machineId === machineId) this.#close(key);
  }

  closeAll(): void {
    for (const key of this.#tunnels.keys()) this.#close(key);
  }

  getActiveTunnelCount(): number {
    return [...this.#tunnels.values()].filter(({ localPort }) => localPort !== undefined).length;
  }

  #close(key: string): void {
    const tunnel = this.#tunnels.get(key);
    this.#tunnels.delete(key);
    tunnel?.close();
  }

  /** A tunnel that exits late must not remove its replacement. */
  #forget(key: string, tunnel: TunnelEntry): void {
    if (this.#tunnels.get(key) === tunnel) this.#tunnels.delete(key);
  }
}

function mustReplace({ localPort }: TunnelEntry, { forceReconnect, failedPort }: TunnelOptions): boolean {
  const isStarting = localPort === undefined;
  return !!forceReconnect && !isStarting && (failedPort ?? localPort) === localPort;
}

/** A machine whose connection settings change gets new tunnels. */
function tunnelKey(machine: RemoteMachine, remoteHost: string, remotePort: number): string {
  const { id, host, port = DEFAULT_SSH_PORT, username = '', identityFile = '' } = machine;
  const server = stripHostBrackets(remoteHost).toLowerCase();
  return [id, host.trim(), port, username.trim(), identityFile.trim(), server, remotePort].join('|');
}
