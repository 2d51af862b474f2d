import { act, renderHook, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { useSkillUploadForm } from './use-skill-upload-form';

const entryOf = (name: string) => ({
  name,
  isFile: true,
  file: (resolve: (file: File) => void, reject: (error: Error) => void) =>
    name === 'private.md' ? reject(new Error()) : resolve(new File([], name)),
});

test.each([
  ['is taken', ['SKILL.md', 'other.md'], 2, undefined],
  [
    'is refused if one of its files cannot be read',
    ['SKILL.md', 'private.md'],
    undefined,
    'skill/private.md',
  ],
])("a skill's folder %s", async (_, names, count, error) => {
  const { result } = renderHook(() =>
    useSkillUploadForm({ disabled: false, onUpload: vi.fn(), onUploaded: () => {} }),
  );
  const batches = [names.map(entryOf), []];
  const createReader = () => ({
    readEntries: (resolve: (batch: unknown) => void) => resolve(batches.shift()),
  });
  const items = [{ webkitGetAsEntry: () => ({ name: 'skill', isDirectory: true, createReader }) }];
  act(() => result.current.drop({ items, files: [] } as unknown as DataTransfer));
  await waitFor(() => expect(result.current.isBusy).toBe(false));
  const { files } = result.current;
  expect(Array.isArray(files) ? files.length : files).toBe(count);
  if (error) expect(result.current.error).toContain(error);
});
