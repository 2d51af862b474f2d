import type { RemoteMachineService } from '@main/features/remote-machine/remote-machine.service';
import agentFilesPart from '@main/shared/agent-files/agent-files.py?raw';
import type { FileScan } from '@main/shared/agent-files/machine-files';
import { MAX_TEXT_BYTES, textFileFactsIn } from '@main/shared/agent-files/text-files';
import type { RemoteMachine } from '@shared/machines';
import { booleanField, fieldsOf, numberField, textField } from '@shared/untyped-input';
import { AGENT_MEMORIES } from './agent-memories';
import { type MemoryFile, memoryFileOf, newestFirst, PREVIEW_LENGTH } from './memory-file';
import { MAX_FILES_IN_PLACE, makeCandidate } from './memory-source';
import scanPart from './scan-memories.py?raw';

const REMOTE_MEMORIES_SCAN_PY = `${agentFilesPart}\n${scanPart}`;
const TIMEOUT_MS = 25_000;

const SOURCES = AGENT_MEMORIES.map((source) => ({ ...source, ...source.onRemote }));
const PLACES = SOURCES.map(({ paths, walk, eachIn }) => ({ paths, walk, eachIn }));

/** Lists a remote machine's memory files. */
export async function listRemoteMemories(
  machines: Pick<RemoteMachineService, 'execPythonJson'>,
  machine: RemoteMachine,
): Promise<FileScan<MemoryFile>> {
  const payload = {
    places: PLACES,
    maxFiles: MAX_FILES_IN_PLACE,
    maxBytes: MAX_TEXT_BYTES,
    previewLength: PREVIEW_LENGTH,
  };
  const response = await machines.execPythonJson(machine, REMOTE_MEMORIES_SCAN_PY, payload, TIMEOUT_MS);
  if (!response.ok) return response;
  const answer = fieldsOf(response.data);
  const { items } = answer;
  if (!Array.isArray(items)) return { ok: false, error: '远端返回格式无效' };
  const found = items.map((item) => memoryFileIn(item, machine)).filter((file) => file !== null);
  return { ok: true, files: newestFirst(found), failure: textField(answer, 'failure') };
}

function memoryFileIn(item: unknown, machine: RemoteMachine): MemoryFile | null {
  const fields = fieldsOf(item);
  const source = SOURCES[numberField(fields, 'place') ?? -1];
  const filePath = textField(fields, 'filePath');
  if (!source || !filePath) return null;
  const candidate = makeCandidate(source, filePath, textField(fields, 'folder') ?? '');
  return memoryFileOf(machine, candidate, {
    ...textFileFactsIn(fields),
    preview: textField(fields, 'preview') ?? '',
    contentHash: textField(fields, 'contentHash') ?? '',
    isTooLarge: booleanField(fields, 'isTooLarge'),
  });
}
