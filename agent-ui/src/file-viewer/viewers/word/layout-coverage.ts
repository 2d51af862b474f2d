const SAMPLE_LENGTH = 24;
const SAMPLE_COUNT = 512;
const MIN_COVERAGE = 0.25;

/** Returns the reason why a layout shows too little of the document, or nothing if it is sound. */
export function assessLayoutCoverage(sourceText: string, renderedText: string, pageCount: number) {
  // The source has a space for every tag, while rendered cells and runs follow each other without one.
  const source = sourceText.replace(/\s/g, '');
  const rendered = renderedText.replace(/\s/g, '');
  if (pageCount === 0) return '未生成页面';
  if (source.length >= 50 && rendered.length < 30) return '可见文本过少';
  if (source.length >= 200 && coverage(source, rendered) < MIN_COVERAGE) return '内容覆盖明显不足';
  return undefined;
}

/** Returns the share of evenly spread samples of `source` that occur in `rendered`. */
function coverage(source: string, rendered: string): number {
  const last = source.length - SAMPLE_LENGTH;
  const step = Math.max(1, Math.floor((last + 1) / SAMPLE_COUNT));
  let samples = 0;
  let hits = 0;
  for (let start = 0; start <= last; start += step) {
    samples++;
    if (rendered.includes(source.slice(start, start + SAMPLE_LENGTH))) hits++;
  }
  return hits / samples;
}
