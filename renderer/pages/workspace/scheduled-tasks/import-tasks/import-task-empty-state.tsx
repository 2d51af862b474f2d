import { EmptyState } from '@workspace-ui/components/error-content/empty-state';

/** The placeholder of a task table without any task. */
export const ImportTaskEmptyState = ({ description }: { description: string }) => (
  <EmptyState illustration="clipboard" title={description} />
);
