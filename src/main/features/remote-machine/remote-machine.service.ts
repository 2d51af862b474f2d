import { join } from 'node:path';
import { DesktopRuntimeEnvironment } from '@desktop-kit/services/runtime-environment';
import { storeFolder } from '@main/shared/home-folder';
import { Inject, Injectable, Logger, type OnModuleDestroy, Optional } from '@nestjs/common';
import {
  LOCAL_MACHINE_ID,
  type MachineActionResult,
  type MachineAddress,
  type MachineInput,
  type MachinesState,
  type MachineTestResult,
  type RemoteMachine,
  type SaveMachineInput,
  type SshConfigHost,
} from '@shared/machines';
import { testMachine } from './check-machine';
import { validateMachineInput } from './machine-input';
import { findSavedMachine, machineRecord, withNewFacts } from './machine-record';
import { MachineStore, type StoredMachines, withMachine, withoutMachine } from './machine-store';
import { PythonHosts } from './python-host';
import {
  type RemoteFileReadResult,
  type RemoteFileWriteResult,
  type RemoteWriteOptions,
  readRemoteFile,
  writeRemoteFile,
} from './remote-files';
import { pythonProgram, type RemoteJsonResult, readPythonResult } from './remote-python';
import { RemoteTunnelManager, type TunnelOptions } from './remote-tunnel.manager';
import { type ExecOptions, execOverSsh, type SshExecResult } from './ssh-client';
import { readSshConfigHosts } from './ssh-config';
import { localBaseUrl, parseTunnelHttpTarget } from './tunnel-target';

export type {
  ExecOptions,
  RemoteFileReadResult,
  RemoteFileWriteResult,
  RemoteJsonResult,
  SshExecResult,
  TunnelOptions,
};
export type HttpTunnelResult =
  { ok: true; localBaseUrl: string; localPort: number } | { ok: false; error: string };

/** Manages the saved SSH machines and runs commands on them. Throws only if the store can't be written. */
@Injectable()
export class RemoteMachineService implements OnModuleDestroy {
  #logger = new Logger(RemoteMachineService.name);
  #store: MachineStore;
  #tunnels = new RemoteTunnelManager();
  #python = new PythonHosts();
  #deletionSteps: ((machineId: string) => Promise<void>)[] = [];

  constructor(@Optional() @Inject(DesktopRuntimeEnvironment) environment?: DesktopRuntimeEnvironment) {
    const folder = storeFolder(environment?.userDataPath);
    const path = process.env.KX_DESKTOP_MACHINES_FILE?.trim() || join(folder, 'quorindale-machines.json');
    this.#store = new MachineStore(path);
  }

  async getState(): Promise<MachinesState> {
    const sshConfigHosts = await this.readSshConfigHosts();
    const { activeMachineId, machines } = await this.#store.read();
    return { activeMachineId, machines: [...machines], sshConfigHosts };
  }

  /** Returns null while the local machine is active. */
  async getActiveMachine(): Promise<RemoteMachine | null> {
    return this.getMachineById(await this.getActiveMachineId());
  }

  async getActiveMachineId(): Promise<string> {
    return (await this.#store.read()).activeMachineId;
  }

  async getMachineById(id: string): Promise<RemoteMachine | null> {
    const { machines } = await this.#store.read();
    return machines.find((machine) => machine.id === id) ?? null;
  }

  readSshConfigHosts(): Promise<SshConfigHost[]> {
    return readSshConfigHosts();
  }

  async testConnection(input: MachineInput): Promise<MachineTestResult> {
    const valid = validateMachineInput(input);
    return valid.ok ? testMachine(valid.address) : valid;
  }

  /** Saves the machine only if the connection test succeeds. */
  async saveAndTestMachine(input: SaveMachineInput): Promise<MachineActionResult> {
    const valid = validateMachineInput(input);
    if (!valid.ok) return this.#response(valid);
    const test = await testMachine(valid.address);
    if (!test.ok) return this.#response(test);

    let machine!: RemoteMachine;
    await this.#change((stored) => {
      const existing = findSavedMachine(stored.machines, input.id, valid.address);
      if (existing) this.closeTunnelsForMachine(existing.id);
      machine = machineRecord(input, valid.address, test, existing);
      return withMachine(stored, machine, input.activate);
    });
    return { ...(await this.#response(test)), machine };
  }

  async setActiveMachine(id: string): Promise<MachineActionResult> {
    if (!id || id === LOCAL_MACHINE_ID) {
      await this.#change((stored) => ({ ...stored, activeMachineId: LOCAL_MACHINE_ID }));
      return this.#response({ ok: true, message: '已切换回本机' });
    }
    const unknown = { ok: false, message: '未找到对应远端机器' };
    const machine = await this.getMachineById(id);
    if (!machine) return this.#response(unknown);
    const test = await testMachine(machine);
    if (!test.ok)
      return this.#response({ ok: false, message: `无法切换到 ${machine.name}：${test.message}` });
    // The machine may have been edited or deleted during the test.
    const saved = await this.getMachineById(id);
    if (!saved) return this.#response(unknown);

    await this.#change((stored) => withMachine(stored, withNewFacts(saved, test), true));
    return this.#response({ ok: true, message: `已切换至远端机器 ${saved.name}（${test.latencyMs}ms）` });
  }

  /** Registers what else has to go when a machine is deleted. */
  beforeDelete(step: (machineId: string) => Promise<void>): void {
    this.#deletionSteps.push(step);
  }

  async deleteMachine(id: string): Promise<MachinesState> {
    for (const step of this.#deletionSteps) await step(id);
    this.closeTunnelsForMachine(id);
    await this.#change((stored) => withoutMachine(stored, id));
    return this.getState();
  }

  /** Runs a command on a machine. Never throws, and never asks for a password. */
  execOnMachine(machine: MachineAddress, command: string, options?: ExecOptions): Promise<SshExecResult> {
    return execOverSsh(machine, command, options);
  }

  /** Runs a Python script with `PAYLOAD`; it prints one JSON document. */
  async execPythonJson(
    machine: MachineAddress,
    script: string,
    payload?: Record<string, unknown>,
    timeoutMs = 25_000,
  ): Promise<RemoteJsonResult> {
    const run = await this.#python.run(machine, pythonProgram(script, payload), timeoutMs);
    return readPythonResult(run, (error) =>
      this.#logger.warn(`Failed to parse remote JSON from ${machine.host}: ${error}`),
    );
  }

  /** Reads a text file of at most `maxBytes` bytes; its path may begin with "~". */
  readRemoteFile(
    machine: MachineAddress,
    path: string,
    maxBytes = 10_000_000,
  ): Promise<RemoteFileReadResult> {
    return readRemoteFile(this.#pythonOn(machine), path, maxBytes);
  }

  writeRemoteFile(
    machine: MachineAddress,
    path: string,
    content: string,
    options: RemoteWriteOptions = {},
  ): Promise<RemoteFileWriteResult> {
    return writeRemoteFile(this.#pythonOn(machine), path, content, options);
  }

  /** Returns a local URL that forwards to a server as seen from the machine. */
  async ensureHttpTunnel(
    machine: RemoteMachine,
    serverUrl: string,
    options?: TunnelOptions,
  ): Promise<HttpTunnelResult> {
    const target = parseTunnelHttpTarget(serverUrl);
    if (!target) return { ok: false, error: `无法解析远端服务地址：${serverUrl}` };
    const tunnel = await this.#tunnels.ensureTunnel(machine, target.remoteHost, target.remotePort, options);
    if (!tunnel.ok) return { ok: false, error: tunnel.error || 'SSH 隧道建立失败' };
    return { ...tunnel, localBaseUrl: localBaseUrl(target, tunnel.localPort) };
  }

  closeHttpTunnel(machine: RemoteMachine, serverUrl: string): void {
    const target = parseTunnelHttpTarget(serverUrl);
    if (target) this.#tunnels.closeTunnel(machine, target.remoteHost, target.remotePort);
  }

  closeTunnelsForMachine(machineId: string): void {
    this.#tunnels.closeTunnelsForMachine(machineId);
  }

  closeAllTunnels(): void {
    this.#tunnels.closeAll();
  }

  getActiveTunnelCount(): number {
    return this.#tunnels.getActiveTunnelCount();
  }

  onModuleDestroy(): void {
    this.closeAllTunnels();
    this.#python.closeAll();
  }

  #pythonOn(machine: MachineAddress) {
    return (script: string, payload: Record<string, unknown>, timeoutMs: number) =>
      this.execPythonJson(machine, script, payload, timeoutMs);
  }

  async #response({ ok, message }: { ok: boolean; message: string }): Promise<MachineActionResult> {
    return { ok, message, state: await this.getState() };
  }

  /** Applies a change, and closes the tunnels of a machine that is no longer active. */
  #change(change: (stored: StoredMachines) => StoredMachines): Promise<void> {
    return this.#store.change((stored) => {
      const next = change(stored);
      if (next.activeMachineId !== stored.activeMachineId)
        this.closeTunnelsForMachine(stored.activeMachineId);
      return next;
    });
  }
}
