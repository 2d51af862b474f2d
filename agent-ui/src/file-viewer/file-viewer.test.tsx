import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { StrictMode, useEffect } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { FileViewer } from './file-viewer';
import type { FileViewerProps } from './file-viewer-props';
import type { ViewerAdapter } from './viewer-adapter';
import type { ViewerProps } from './viewer-props';
import type { ViewerSource } from './viewer-source';

afterEach(() => {
  cleanup();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const source = (name: string): ViewerSource => ({ kind: 'bytes', name, bytes: Uint8Array.of(97, 98, 99) });
const click = async (name: string) => fireEvent.click(await screen.findByRole('button', { name }));
const never = () => new Promise<never>(() => {});

/** Renders a viewer that prints its file name and records its props. */
function show(own: Partial<ViewerAdapter> = {}, props: Partial<FileViewerProps> = {}) {
  const viewer = { mounts: 0, props: undefined as unknown as ViewerProps };
  // biome-ignore lint/correctness/noComponentHookFactories: an adapter creates its component once
  function Component(received: ViewerProps) {
    viewer.props = received;
    useEffect(() => void viewer.mounts++, []);
    return <p>showing {received.fileName}</p>;
  }
  const load = async () => ({ Component });
  const adapter: ViewerAdapter = {
    name: 'text',
    mode: 'content-based',
    match: { fileTypes: ['text'] },
    load,
    ...own,
  };
  const first = { adapters: [() => adapter], source: source('a'), locale: 'en', toolbar: false, ...props };
  const { rerender } = render(<FileViewer {...first} />, { wrapper: StrictMode });
  return {
    viewer,
    update: (next: Partial<FileViewerProps>) => rerender(<FileViewer {...first} {...next} />),
  };
}

test('a later reading of the same file goes to the open viewer', async () => {
  const identity = {};
  const reading = (text: string): ViewerSource => ({ kind: 'text', name: 'a', text, identity });
  const { viewer, update } = show({}, { source: reading('head') });
  await screen.findByText('showing a');
  const { mounts } = viewer;
  const shownText = () => viewer.props.mode === 'content-based' && viewer.props.content.getText();

  await act(async () => update({ source: reading('head and rest') }));
  expect([viewer.mounts, await shownText()]).toEqual([mounts, 'head and rest']);

  await act(async () => update({ source: source('b') }));
  await screen.findByText('showing b');
  expect([viewer.mounts > mounts, await shownText()]).toEqual([true, 'abc']);
});

test('new callbacks and records do not restart the preview', async () => {
  const onStateChange = vi.fn();
  const { viewer, update } = show({}, { onStateChange, onSelectionChange: () => {} });
  await screen.findByText('showing a');
  const { mounts } = viewer;
  expect(onStateChange.mock.calls.at(0)).toEqual(['idle']);
  await waitFor(() => expect(onStateChange).toHaveBeenLastCalledWith('ready'));
  onStateChange.mockClear();

  await act(async () =>
    update({ onSelectionChange: () => {}, onError: () => {}, capabilities: {}, annotations: [], slots: {} }),
  );
  expect(viewer.mounts).toBe(mounts);
  expect(onStateChange).not.toHaveBeenCalled();
});

test('a slow file never replaces the one opened after it, and its data is disposed', async () => {
  let finish: ((prepared: string) => void) | undefined;
  const disposePrepared = vi.fn();
  const prepare: ViewerAdapter['prepare'] = async (main) =>
    main.source.name === 'a' ? new Promise((resolve) => (finish = resolve)) : 'data of b';
  const { viewer, update } = show({ prepare, disposePrepared });
  await waitFor(() => expect(finish).toBeDefined());
  update({ source: source('b') });
  await screen.findByText('showing b');
  await act(async () => finish?.('data of a'));
  expect(viewer.props.prepared).toBe('data of b');
  expect(disposePrepared.mock.calls).toEqual([['data of a']]);
});

test('the viewer of an earlier file cannot end the current preview', async () => {
  const onError = vi.fn();
  const { viewer, update } = show({}, { onError });
  await screen.findByText('showing a');
  const stale = viewer.props;
  update({ source: source('b') });
  await screen.findByText('showing b');
  act(() => stale.reportError(new Error('late')));
  expect(onError).not.toHaveBeenCalled();
});

test('a retry asks about a large file again only if the user cancelled', async () => {
  const prepare = vi.fn().mockRejectedValueOnce(new Error('broken')).mockImplementation(never);
  show({ assess: () => ({ mode: 'confirm', reason: 'oversized' }), prepare });
  await click('Preview');
  await screen.findByText('broken');
  await click('Retry');
  await waitFor(() => expect(prepare).toHaveBeenCalledTimes(2));
  await click('Cancel');
  await click('Retry');
  await screen.findByText('a is large. Preview may take longer.');
});

test('the timeout does not run while the user decides', async () => {
  vi.useFakeTimers();
  show({ assess: () => ({ mode: 'confirm' }), prepare: never });
  await act(() => vi.advanceTimersByTimeAsync(500_000));
  fireEvent.click(screen.getByRole('button', { name: 'Preview' }));
  await act(() => vi.advanceTimersByTimeAsync(119_000));
  expect(screen.queryByText(/took too long/)).toBeNull();
  await act(() => vi.advanceTimersByTimeAsync(1000));
  screen.getByText(/took too long/);
});

test('the overlay covers the viewer for as long as it reports progress', async () => {
  const { viewer } = show();
  await screen.findByText('showing a');
  await waitFor(() => expect(screen.queryByRole('status')).toBeNull());
  act(() => viewer.props.onLoadingChange({ phase: 'render', label: '', value: 1, estimated: true }));
  screen.getByText('99% (estimated)');
  expect(screen.getByText('showing a').closest('[inert]')).not.toBeNull();
});

test('a file that is too large downloads as it is', async () => {
  const saveAs = vi.fn();
  const onDownload = vi.fn();
  vi.stubGlobal('__AGENTIC_FILE_VIEWER_SAVE_AS__', saveAs);
  show({ assess: () => ({ mode: 'download', reason: 'oversized' }) }, { onDownload });
  await click('Download');
  await waitFor(() => expect(onDownload).toHaveBeenCalledWith('oversized'));
  expect(saveAs).toHaveBeenCalledExactlyOnceWith({ bytes: Uint8Array.of(97, 98, 99), fileName: 'a' });
});

test('the download action of the host replaces saving the source, or removes the button', async () => {
  const downloadAction = vi.fn();
  const { update } = show({ assess: () => ({ mode: 'download' }) }, { downloadAction });
  await click('Download');
  expect(downloadAction).toHaveBeenCalledOnce();
  update({ downloadAction: null });
  expect(screen.queryByRole('button', { name: 'Download' })).toBeNull();
});

test('a script address is never followed as a download', async () => {
  show({}, { source: { kind: 'url', url: 'javascript:alert(1)', mode: 'reference' } });
  await click('Download');
  await screen.findByText('The file download address is invalid or unsupported.');
});

test('a viewer narrows the view modes, and gets only the annotations of the current one', async () => {
  const supportedViewModes = ['preview', 'source'].map((value) => ({ value, label: value }));
  const annotations = [
    { id: 'any', fileType: 'text', anchor: {} },
    { id: 'preview', fileType: 'text', viewMode: 'preview', anchor: {} },
    { id: 'other', fileType: 'code', anchor: {} },
  ];
  const { viewer } = show({ supportedViewModes }, { viewMode: 'preview', annotations });
  await screen.findByText('showing a');
  expect(viewer.props.annotations.map(({ id }) => id)).toEqual(['any', 'preview']);
  act(() => viewer.props.onViewerStateChange({ availableViewModes: ['source'] }));
  expect(viewer.props).toMatchObject({ viewMode: 'source', annotations: [{ id: 'any' }] });
});

test('the zoom field clamps a number and ignores anything else', async () => {
  const zoom = { zoomIn: vi.fn(), zoomOut: vi.fn(), reset: vi.fn(), zoomTo: vi.fn() };
  const { viewer } = show({}, { toolbar: true });
  await screen.findByText('showing a');
  act(() => {
    viewer.props.registerHandle({ zoom });
    viewer.props.onViewerStateChange({ zoom: { value: 1, min: 0.25, max: 4 } });
  });
  const field = await screen.findByLabelText('Zoom percentage', {}, { timeout: 15_000 });
  for (const value of ['250 %', '1000', '0', '-5', '.5', 'abc', '100']) {
    fireEvent.change(field, { target: { value } });
    fireEvent.blur(field);
  }
  expect(zoom.zoomTo.mock.calls).toEqual([[2.5], [4]]);
});
