import type { RequestOptions } from '@workspace-ui/client/kx-client';
import type { WorkflowTexts } from '../texts/workflow-texts';

export type WorkflowBodyTexts = WorkflowTexts & { loading: string; retry: string };

/** The props that the workflow dialog gives to each of its bodies. */
export interface WorkflowBodyProps {
  uri: string;
  canWrite: boolean;
  text: WorkflowBodyTexts;
  requestOptions?: RequestOptions;
  /** Called after the body has changed something on the server. */
  onUpdated?(): void;
  /** Opens a link of the body. The dialog closes when the file browser shows another resource. */
  onOpenUri?(uri: string): void;
}
