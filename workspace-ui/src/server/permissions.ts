/** Whether a node's `access` lets the user write. Servers leave it out where they control none. */
export const mayWrite = (access: unknown): boolean => !access || access === 'write' || access === 'manage';
