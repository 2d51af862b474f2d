/** An action on a compile task, and whether it can be started now. */
export interface CompileActionControl {
  isDisabled?: boolean;
  disabledReason?: string;
  /** Shown when the action succeeds after the question was closed. */
  doneText?: string;
  /** Rejects on failure, after showing its own message. `lastFailure` is the error of the question's previous try. */
  onConfirm(lastFailure?: unknown): Promise<void>;
  /** Called when the question is closed while the action runs or after it has failed, and again if it fails later. */
  onGivenUp?(): void;
}

/** The question that the user answers before an action runs. */
export interface TaskConfirmation {
  /** A new key starts a new dialog. */
  key: string;
  visible: boolean;
  title: string;
  description: string;
  okText?: string;
  isDanger?: boolean;
  /** Focuses the cancel button instead of the confirm button. */
  focusCancel?: boolean;
  action: CompileActionControl;
}
