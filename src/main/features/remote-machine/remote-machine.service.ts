import { Injectable } from '@nestjs/common';
import type { MachineAddress, RemoteMachine } from '@shared/machines';

export interface SshExecResult {
  ok: boolean;
  code: number | null;
  stdout: string;
  stderr: string;
  error?: string;
}

export interface ExecOptions {
  timeoutMs?: number;
  maxOutputBytes?: number;
  stdin?: string;
}

export type RemoteJsonResult = { ok: true; data: unknown } | { ok: false; error: string };
export type RemoteFileReadResult = { ok: boolean; content: string; error?: string };
export type RemoteFileWriteResult = { ok: true; path: string } | { ok: false; error: string };

/** The SSH machines that the user has saved, and work on them. No operation raises. */
@Injectable()
export class RemoteMachineService {
  /** Null while this machine is the active one. */
  async getActiveMachine(): Promise<RemoteMachine | null> {
    return null;
  }

  async getMachineById(_id: string): Promise<RemoteMachine | null> {
    return null;
  }

  async execOnMachine(
    _machine: MachineAddress,
    _command: string,
    _options?: ExecOptions,
  ): Promise<SshExecResult> {
    return { ok: false, code: null, stdout: '', stderr: '', error: 'not ready' };
  }

  /** Runs a Python script with `PAYLOAD`; it prints one JSON document. */
  async execPythonJson(
    _machine: MachineAddress,
    _script: string,
    _payload?: Record<string, unknown>,
    _timeoutMs?: number,
  ): Promise<RemoteJsonResult> {
    return { ok: false, error: 'not ready' };
  }

  async readRemoteFile(
    _machine: MachineAddress,
    _path: string,
    _maxBytes?: number,
  ): Promise<RemoteFileReadResult> {
    return { ok: false, content: '', error: 'not ready' };
  }

  async writeRemoteFile(
    _machine: MachineAddress,
    _path: string,
    _content: string,
    _mode?: number,
  ): Promise<RemoteFileWriteResult> {
    return { ok: false, error: 'not ready' };
  }
}
