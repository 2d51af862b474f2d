/** How far the commit offered on one message has come. */
export interface CommitSubmission {
  messageId: string;
  status: 'pending' | 'submitted' | 'success';
  taskKey?: string;
}
