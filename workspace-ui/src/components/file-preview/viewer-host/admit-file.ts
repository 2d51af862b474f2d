/*
 * Picks the adapter that would show a file, judging by its name alone, and asks it how a file of
 * the given size is admitted.
 */
import { FULL_ADMISSION, type PreviewAdmission } from '@agent-ui/file-viewer/admission/preview-admission';
import { ContentResource } from '@agent-ui/file-viewer/readers/content-resource';
import { createAdapterRegistry } from '@agent-ui/file-viewer/registry/adapter-registry';
import { currentFileType } from '@agent-ui/file-viewer/registry/file-types';
import { resolveAdapter } from '@agent-ui/file-viewer/registry/resolve-adapter';
import { createPreviewAdapters } from './preview-adapters';

const env = { isMobile: false };

/** Returns how its viewer admits a file of this name and size, before anything of the file is read. */
export async function admitFile(fileName: string, size: number): Promise<PreviewAdmission> {
  const context = { env, locale: 'en-US', logger: console, theme: 'light' } as const;
  const registry = createAdapterRegistry(createPreviewAdapters({}).map((factory) => factory(context)));
  // The bytes are empty because only the name matters for the choice of adapter; the real size
  // goes to `assess` separately.
  const source = { kind: 'bytes', name: fileName, bytes: new Uint8Array() } as const;
  const content = new ContentResource(source);
  const adapter = (await resolveAdapter(registry, source, content))?.adapter;
  // A file without a matching adapter, or whose adapter has no `assess`, counts as fully admitted.
  if (!adapter?.assess) return FULL_ADMISSION;
  return adapter.assess(content, { env, fileName, fileType: currentFileType(adapter, source), size });
}
