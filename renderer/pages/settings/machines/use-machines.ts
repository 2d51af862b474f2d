import { useBusyButtons } from '@renderer/components/actions/use-busy-buttons';
import type { SettingsPageProps } from '@renderer/pages/page-props';
import { type ActionOutcome, outcomeOf } from '@renderer/state/action-outcome';
import type { MachineAddress, RemoteMachine, SshConfigHost } from '@shared/machines';
import { useState } from 'react';
import type { SectionProps } from '../section-props';
import { EMPTY_MACHINE, type MachineFormValues, machineInput } from './machine-form-values';

export type RemoteMachinesSectionProps = SectionProps &
  Pick<
    SettingsPageProps,
    'machinesState' | 'platform' | 'onActivateMachine' | 'onDeleteMachine' | 'onSaveMachine' | 'onTestMachine'
  >;

export type MachineAction = 'activate' | 'test' | 'delete' | 'add';

/** The busy group of the form's buttons. Each row has its own group. */
export const FORM = 'form';
export const importGroup = (alias: string) => `import:${alias}`;

const CLOSED_FORM = { isOpen: false, values: EMPTY_MACHINE };

export function useMachines(props: RemoteMachinesSectionProps) {
  const { onNotify, onActivateMachine, onDeleteMachine, onSaveMachine, onTestMachine } = props;
  const [form, setForm] = useState(CLOSED_FORM);
  const { isOpen, values } = form;
  const buttons = useBusyButtons<MachineAction>();

  /** Adding a machine never makes it the active one. */
  const add = async (
    group: string,
    machine: Parameters<typeof onSaveMachine>[0],
    success: (message: string) => string,
  ) => {
    const { ok, text } = await buttons.run(group, 'add', () => outcomeOf(onSaveMachine(machine, false)));
    onNotify({ ok, text: ok ? success(text) : text });
    return ok;
  };
  const notifyOutcome = (outcome: ActionOutcome, success: string) => {
    if (!outcome.stayed) onNotify(outcome.ok ? { ok: true, text: outcome.text || success } : outcome);
  };

  return {
    isFormOpen: isOpen,
    values,
    buttons,
    onToggleForm: () => setForm({ isOpen: !isOpen, values }),
    onChange: (change: Partial<MachineFormValues>) => setForm({ isOpen, values: { ...values, ...change } }),

    onTestForm: async () => {
      onNotify(await buttons.run(FORM, 'test', () => outcomeOf(onTestMachine(machineInput(values)))));
    },
    onSaveForm: async () => {
      const isAdded = await add(
        FORM,
        { ...machineInput(values), source: 'manual' },
        (message) => `已添加远端机器（${message}），可在上方列表手动切换`,
      );
      // By now, the form may hold the next machine.
      if (isAdded) setForm((now) => (now.values === values ? CLOSED_FORM : now));
    },
    onAddHost: ({ alias, identityFile, port, user }: SshConfigHost) =>
      add(
        importGroup(alias),
        { host: alias, identityFile, name: alias, port, source: 'ssh-config', username: user },
        () => `已添加远端机器 ${alias}，可在上方列表手动切换`,
      ),
    onActivate: async (machineId: string) => {
      const activate = () => outcomeOf(onActivateMachine(machineId), '切换失败');
      notifyOutcome(await buttons.run(machineId, 'activate', activate), '已切换扫描目标机器');
    },
    onTest: async ({ id, name, host, identityFile, port, username }: RemoteMachine) => {
      const address: MachineAddress = { host, identityFile, port, username };
      const { ok, text } = await buttons.run(id, 'test', () => outcomeOf(onTestMachine(address)));
      onNotify({ ok, text: `${name}：${text}` });
    },
    onDelete: async (machineId: string) => {
      notifyOutcome(
        await buttons.run(machineId, 'delete', () => outcomeOf(onDeleteMachine(machineId))),
        '已移除远端机器',
      );
    },
  };
}

export type Machines = ReturnType<typeof useMachines>;
