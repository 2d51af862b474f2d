import machine from './machine.py?raw';
import batchRead from './sessions-batch-read.py?raw';
import index from './sessions-index.py?raw';

/** Read-only Python programs that load the sessions of a remote machine. */
export const REMOTE_SESSIONS_INDEX_PY = `${machine}\n${index}`;
export const REMOTE_SESSIONS_BATCH_READ_PY = `${machine}\n${batchRead}`;
