import machine from './machine.py?raw';
import batchRead from './sessions-batch-read.py?raw';
import index from './sessions-index.py?raw';

/** Python programs that read the sessions of another machine. They change nothing there. */
export const REMOTE_SESSIONS_INDEX_PY = `${machine}\n${index}`;
export const REMOTE_SESSIONS_BATCH_READ_PY = `${machine}\n${batchRead}`;
