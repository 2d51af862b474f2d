import { render, waitFor } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import type { ContentViewerProps } from '../../viewer-props';
import { createTableViewerComponent } from './table-viewer';
import type { WorkbookSnapshot } from './workbook-snapshot';

const events = vi.hoisted((): string[] => []);

// An engine that is still starting: it never reports that it has drawn.
vi.mock('./grid', () => ({
  createGrid(_container: HTMLElement, { name }: { name: string }) {
    events.push(`create ${name}`);
    return { dispose: () => events.push(`dispose ${name}`) };
  },
}));

const Viewer = createTableViewerComponent();

function show(fileName: string) {
  const props = {
    fileName,
    prepared: { warnings: [], workbookData: {} },
    annotations: [],
    registerHandle: () => {},
    onViewerStateChange: () => {},
  };
  return render(<Viewer {...(props as unknown as ContentViewerProps<WorkbookSnapshot>)} />);
}

test('one engine lives at a time, also when a file is left while it loads', async () => {
  const first = show('a');
  await waitFor(() => expect(events).toEqual(['create a']));
  first.unmount();
  const last = show('b');
  await waitFor(() => expect(events).toEqual(['create a', 'dispose a', 'create b']));
  last.unmount();
  show('left at once').unmount();
  await vi.dynamicImportSettled();
  await waitFor(() => expect(events.slice(2)).toEqual(['create b', 'dispose b']));
});
