import type { KxClient } from '@workspace-ui/client/kx-client';

export const PACK_EXTENSION = '.kxpack';

/** How commands reach the user's files. */
export interface CommandFiles {
  /** Resolves to nothing if the user dismisses the dialog. `name` is the typed path, as a hint. */
  pickFile(options: { name: string; accept?: string; signal: AbortSignal }): Promise<File | undefined>;
  download(blob: Blob, filename: string): void | Promise<void>;
}

/** What a running command may use. */
export interface CommandContext {
  signal: AbortSignal;
  files: CommandFiles;
  /** The host's own way to choose a pack for this target. */
  choosePackFile?(targetUri: string, signal: AbortSignal): Promise<File | undefined>;
  onPackImported?(uri: string): unknown;
  onMoved?(from: string, to: string): unknown;
  request: KxClient['request'];
}
