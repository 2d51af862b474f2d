import { afterAll, afterEach, beforeAll } from 'vitest';
import { explainFailure, type TestSubject } from './explain-failure';
import { type Gallery, type GalleryOptions, openGallery } from './gallery';
import { openWorkspace, type Workspace, type WorkspaceOptions } from './workspace';

/** Opens one application and sample server for all tests of a file. Its members exist once the tests run. */
export const sharedWorkspace = (options?: WorkspaceOptions): Workspace => share(() => openWorkspace(options));

/** Opens one gallery for all tests of a file. Its members exist once the tests run. */
export const sharedGallery = (options?: GalleryOptions): Gallery => share(() => openGallery(options));

const OPEN_LIMIT_MS = 120_000;

function share<T extends TestSubject & { close(): Promise<void> }>(open: () => Promise<T>): T {
  const shared: Partial<T> = {};
  beforeAll(async () => void Object.assign(shared, await open()), OPEN_LIMIT_MS);
  afterEach(({ task }) => explainFailure(task, shared));
  afterAll(() => shared.close?.(), OPEN_LIMIT_MS);
  return shared as T;
}
