import { randomUUID } from 'node:crypto';
import { missing } from '../http/refusal';

export interface Upload {
  name: string;
  content: Uint8Array;
}

/** Holds uploaded files until a request refers to their id. */
export class Uploads {
  #files = new Map<string, Upload>();

  add(upload: Upload): string {
    const id = randomUUID();
    this.#files.set(id, upload);
    return id;
  }

  get(id: string): Upload {
    const upload = this.#files.get(id);
    if (!upload) throw missing(`Upload ${id}`);
    return upload;
  }
}
