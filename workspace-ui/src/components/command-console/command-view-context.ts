import { createContext, useContext } from 'react';
import { type CommandConsoleLabels, commandConsoleTexts } from './command-console-texts';

/** Context for links, results and hints at any depth. It doesn't change while the user types. */
export interface CommandView {
  labels?: CommandConsoleLabels;
  onOpenUri?(uri: string): void;
  onCopy?(text: string): void;
  onCancel?(): void;
}

export const CommandViewContext = createContext<CommandView>({});

export const useCommandView = (): CommandView => useContext(CommandViewContext);

export const useCommandLabels = (): CommandConsoleLabels => useCommandView().labels ?? commandConsoleTexts();

/** Puts a command into the input; absent while the input is locked. Separate, so that locking renders no record. */
export const PickCommandContext = createContext<((text: string) => void) | undefined>(undefined);
