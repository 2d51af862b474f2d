import type { ReactNode } from 'react';

interface CompileSourcePickerContext {
  compileName?: string;
  ownerUserId?: string | null;
  skillUri: string;
  sources: readonly string[];
  saving: boolean;
  error: ReactNode;
  /** Clears the error of the last save. */
  onChange(): void;
  onCancel(): void;
  /** Saves the sources. `skillUri` is used only when the configuration has no skill. */
  onConfirm(sources: string[], skillUri?: string): void;
}

interface CompileConfigurationContext {
  compileName: string;
  skillUri?: string;
  canWrite: boolean;
  onEditingChange(editing: boolean): void;
  onBusyChange(busy: boolean): void;
}

/** Lets a host replace parts of the compile configuration. A renderer that returns nothing keeps the built-in view. */
export interface CompileHostHooks {
  /** Returning false locks the skill row. */
  canEditCompileSkill?(skillUri: string, compileName?: string): boolean | undefined;
  renderCompileSourcePicker?(context: CompileSourcePickerContext): ReactNode;
  renderCompileConfiguration?(context: CompileConfigurationContext): ReactNode;
}
