import { collapseWhiteSpace } from '@shared/collapse-white-space';
import { wait } from '@shared/wait';
import { disarmContent } from '../../paged/disarm-content';
import { labelClauses, prepareLabels } from './clause-labels';
import { confinedStyleSheet, styleSheetOf } from './document-styles';
import { assessLayoutCoverage } from './layout-coverage';
import type { PreparedWord } from './prepare-word';
import type { ShadowContent } from './shadow-content';
import { wordLimits } from './word-limits';
import pageStyles from './word-pages.css?inline';

export interface WordLayout extends ShadowContent {
  pages: HTMLElement[];
}

export type LayoutResult = { ok: true; layout: WordLayout } | { ok: false; reason: string };

/** Lays the document out in elements of its own, so that a render that timed out writes into nothing shown. */
export async function renderLayout({ blob, sourceText }: PreparedWord): Promise<LayoutResult> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeout = new Promise<undefined>((resolve) => {
    timer = setTimeout(() => resolve(undefined), wordLimits.renderTimeoutMs);
  });
  try {
    const layout = await Promise.race([renderPages(blob), timeout]);
    if (!layout) return { ok: false, reason: '版式渲染超时' };
    const reason = findShortcoming(layout, sourceText);
    return reason ? { ok: false, reason } : { ok: true, layout };
  } catch {
    return { ok: false, reason: '版式渲染失败' };
  } finally {
    clearTimeout(timer);
  }
}

async function renderPages(blob: Blob): Promise<WordLayout> {
  const [{ parseAsync, renderDocument }, bytes] = await Promise.all([
    import('docx-preview'),
    blob.arrayBuffer(),
  ]);
  const options = {
    useBase64URL: true,
    // Embedded HTML parts could run scripts.
    renderAltChunks: false,
    // A font can only be registered for the whole page, where it could replace the application's own.
    ignoreFonts: true,
  };
  // Each step of a long document takes up to a second, so the window gets its turn in between.
  const parsed = await parseAsync(bytes, options);
  if (parsed.numberingPart) prepareLabels(parsed);
  await wait();
  const nodes = await renderDocument(parsed, options);
  await wait();
  const isStyle = (node: Node) => node.nodeName === 'STYLE';
  const root = document.createElement('div');
  root.append(...nodes.filter((node) => !isStyle(node)));
  // For a paragraph with "page break before", the renderer begins a new page even if the current one is still empty.
  // The last page stays, because an empty document has only that one.
  const emptyPages = root.querySelectorAll('section.docx:not(:last-child):has(> article:empty)');
  for (const page of emptyPages) {
    const next = page.nextElementSibling!;
    const isFirst = !page.previousElementSibling;
    // The first page can have a header and footer of its own, so it stays, with the text of the next one.
    if (isFirst)
      page.querySelector('article')!.replaceWith(...next.querySelectorAll(':scope > :not(header, footer)'));
    (isFirst ? next : page).remove();
  }
  if (parsed.numberingPart) labelClauses(root, parsed.numberingPart);
  disarmContent(root);
  const documentSheets = nodes.filter(isStyle).map((style) => confinedStyleSheet(style.textContent ?? ''));
  return {
    root,
    sheets: [...documentSheets, styleSheetOf(pageStyles)],
    pages: [...root.querySelectorAll<HTMLElement>('.docx-wrapper > section.docx')],
  };
}

function findShortcoming({ root, pages }: WordLayout, sourceText: string): string | undefined {
  const text = collapseWhiteSpace(root.textContent);
  // The document itself may be this short, or empty.
  const lacksText = text.length <= 10 && letterCount(text) < letterCount(sourceText);
  if (lacksText && !root.querySelector('img, table')) return '版式渲染无内容';
  return assessLayoutCoverage(sourceText, text, pages.length);
}

const letterCount = (text: string) => text.replace(/\s/g, '').length;
