import type { CompileConfigRecord, CompileConfigUpdateInput } from '@workspace-ui/server/compile-records';
import { mergeConfiguration, sameConfiguration } from './same-configuration';

interface ConfigurationEdit {
  /** The configuration that the editor was opened with. */
  loaded: CompileConfigRecord;
  wanted: CompileConfigUpdateInput;
  read(): Promise<CompileConfigRecord>;
  write(input: CompileConfigUpdateInput, stored: CompileConfigRecord): Promise<CompileConfigRecord>;
}

interface SaveOutcome {
  /** False when somebody else has changed the same field. Nothing is written then. */
  ok: boolean;
  /** The configuration as the server has it now. */
  config: CompileConfigRecord;
}

/** The inputs sent for an edit, by the configuration that its editor was opened with. Any answer may get lost. */
const sentInputs = new WeakMap<CompileConfigRecord, CompileConfigUpdateInput[]>();

/** Writes a user's changes over what is stored now. The server takes only whole configurations. */
export async function saveChanges({ loaded, wanted, read, write }: ConfigurationEdit): Promise<SaveOutcome> {
  const stored = await read();
  const sent = sentInputs.get(loaded) ?? [];
  const merged = mergeConfiguration({ loaded, sent, stored, wanted });
  if (!merged.ok || sameConfiguration(stored, merged.record)) return { ok: merged.ok, config: stored };
  sentInputs.set(loaded, [...sent, wanted]);
  return { ok: true, config: await write(merged.record, stored) };
}
