import workerUrl from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?url';

const stage = document.querySelector<HTMLDivElement>('#stage')!;

/** Resolves when the first page is drawn, with a function that closes the file. */
async function showPdf(data: ArrayBuffer): Promise<() => void> {
  const [pdfjs] = await Promise.all([
    import('pdfjs-dist/legacy/build/pdf.mjs'),
    import('pdfjs-dist/legacy/web/pdf_viewer.css'),
  ]);
  pdfjs.GlobalWorkerOptions.workerSrc = workerUrl;
  const opening = pdfjs.getDocument({ data });
  const { EventBus, PDFViewer } = await import('pdfjs-dist/legacy/web/pdf_viewer.mjs');
  stage.innerHTML = '<div class="pdfViewer"></div>';
  const eventBus = new EventBus();
  const viewer = new PDFViewer({ container: stage, eventBus });
  eventBus.on('pagesinit', () => {
    viewer.currentScaleValue = 'page-width';
  });
  viewer.setDocument(await opening.promise);
  await new Promise((resolve) => eventBus.on('pagerendered', resolve));
  return () => void opening.destroy();
}

async function showWorkbook(data: ArrayBuffer): Promise<() => void> {
  const worker = new Worker(new URL('./read-cells.worker.ts', import.meta.url), { type: 'module' });
  worker.postMessage(data, [data]);
  const [sheet, { createUniver, LocaleType }, { UniverSheetsCorePreset }, chinese] = await Promise.all([
    new Promise<object>((resolve) => worker.addEventListener('message', (event) => resolve(event.data))),
    import('@univerjs/presets'),
    import('@univerjs/preset-sheets-core'),
    import('@univerjs/preset-sheets-core/locales/zh-CN'),
    import('@univerjs/preset-sheets-core/lib/index.css'),
  ]);
  const { univer, univerAPI: api } = createUniver({
    locale: LocaleType.ZH_CN,
    locales: { [LocaleType.ZH_CN]: chinese.default },
    presets: [UniverSheetsCorePreset({ container: stage, header: false, toolbar: false, formulaBar: false })],
  });
  api.createWorkbook({ sheets: { only: { id: 'only', ...sheet } } });
  await new Promise<void>((resolve) =>
    api.addEvent(api.Event.LifeCycleChanged, ({ stage }) => {
      if (stage === api.Enum.LifecycleStages.Rendered) resolve();
    }),
  );
  return () => {
    worker.terminate();
    univer.dispose();
  };
}

/** Returns the time from the file's bytes to its first frame, and a function that closes the file. */
async function time(name: string) {
  const bytes = await (await fetch(name)).arrayBuffer();
  const started = performance.now();
  const close = await (name.endsWith('.pdf') ? showPdf(bytes) : showWorkbook(bytes));
  await new Promise(requestAnimationFrame);
  await new Promise((resolve) => setTimeout(resolve));
  return { took: performance.now() - started, close };
}

// Opens the two files that the address names one after the other, and leaves the second one's time on the body.
const [first = '', second = ''] = location.search.slice(1).split(',');
(await time(first)).close();
document.body.dataset.took = String((await time(second)).took);
