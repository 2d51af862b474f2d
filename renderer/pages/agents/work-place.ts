import type { AgentHubPageProps } from '@renderer/pages/page-props';

/** The active machine and the server that its assets sync to. */
export interface WorkPlace {
  machineId: string;
  workspaceLabel: string;
}

export const workPlaceOf = ({ machinesState, workspaceLabel }: AgentHubPageProps): WorkPlace => ({
  machineId: machinesState.activeMachineId,
  workspaceLabel,
});

export const isSamePlace = (a: WorkPlace, b: WorkPlace): boolean =>
  a.machineId === b.machineId && a.workspaceLabel === b.workspaceLabel;

/** Scopes an id to a machine and server, since work continues after a switch and ids may collide. */
export const keyAt = ({ machineId, workspaceLabel }: WorkPlace, id: string): string =>
  JSON.stringify([machineId, workspaceLabel, id]);
