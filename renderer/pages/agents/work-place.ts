import type { AgentHubPageProps } from '@renderer/pages/page-props';

/** The machine that is looked at, and the server that its assets go to. */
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

/** Work goes on when the user turns elsewhere, where the same id may stand for something else. */
export const keyAt = ({ machineId, workspaceLabel }: WorkPlace, id: string): string =>
  JSON.stringify([machineId, workspaceLabel, id]);
