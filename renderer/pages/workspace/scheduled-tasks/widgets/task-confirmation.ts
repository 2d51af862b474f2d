/** An action on a compile task, and whether it can be started now. */
export interface CompileActionControl {
  isDisabled?: boolean;
  disabledReason?: string;
  /** Shown when the action succeeds after the question was closed. */
  doneText?: string;
  /** Rejects on failure, after showing its own message. */
  onConfirm(): Promise<void>;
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
