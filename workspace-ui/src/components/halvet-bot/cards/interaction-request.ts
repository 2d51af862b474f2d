import type { ScheduleDraft } from '@workspace-ui/compile/schedule';
import type { ReactNode } from 'react';
import type { DirectoryPickerConfig } from './directory/directory-picker-config';

export interface InteractionOption {
  label: ReactNode;
  value?: string;
  /** Identifies a repair option, and any other option without a `value`. */
  id?: string;
  description?: ReactNode;
  code?: ReactNode;
  /** Rendered beside the option. */
  action?: ReactNode;
}

export interface CustomChoiceConfig {
  placeholder?: string;
  /** Opens the host's own picker, which answers through `select`. */
  onOpen?(request: { value: string; select(value: string): void }): void;
  /** Whether the host's picker is open. */
  open?: boolean;
  directoryPicker?: DirectoryPickerConfig;
}

/** An answer has only the fields that its mode uses. */
export type ScheduleValue = ScheduleDraft;

export interface CustomInteractionContext {
  disabled: boolean;
  submitting: boolean;
  previous?(): void;
  clearError(): void;
  submit(value?: unknown): Promise<void>;
  /** Stops the running submission. */
  stop?(): void;
  cancel(): void;
}

export interface ChoiceRequest {
  kind: 'choice';
  question?: ReactNode;
  options: readonly InteractionOption[];
  allowCustomInput?: boolean | CustomChoiceConfig;
  initialValue?: string;
}

export interface RepairRequest {
  kind: 'repair';
  question?: ReactNode;
  options: readonly InteractionOption[];
  initialValue?: string;
}

export interface TextRequest {
  kind: 'text';
  question?: ReactNode;
  description?: ReactNode;
  /** True by default. */
  required?: boolean;
  /** True by default. */
  multiline?: boolean;
  initialValue?: string;
}

export interface ScheduleRequest {
  kind: 'schedule';
  question?: ReactNode;
  initialValue: ScheduleValue;
  timezone?: string;
}

export interface TargetRequest {
  kind: 'target';
  question?: ReactNode;
  initialUri?: string;
  directoryPicker: DirectoryPickerConfig;
}

export interface CustomRequest {
  kind: 'custom';
  render(context: CustomInteractionContext): ReactNode;
}

/** The requests that `InteractionCard` renders. */
export type QuestionRequest = ChoiceRequest | RepairRequest | TextRequest | ScheduleRequest;

export type SingleRequest = QuestionRequest | TargetRequest | CustomRequest;

export interface StepsRequest {
  kind: 'steps';
  steps: readonly SingleRequest[];
}

export type InteractionRequest = SingleRequest | StepsRequest;

export type QuestionAnswer =
  { kind: 'choice' | 'repair' | 'text'; value: string } | { kind: 'schedule'; value: ScheduleValue };

export type InteractionAnswer =
  | QuestionAnswer
  | { kind: 'target'; value: string }
  | { kind: 'custom'; value: unknown }
  | { kind: 'steps'; value: InteractionAnswer[] };
