import type { RenderResult } from 'mermaid';

export interface RenderTask {
  id: string;
  code: string;
  config: Record<string, unknown>;
  /** Whether no newer request has replaced this one. */
  isNewest(): boolean;
  /** Whether the result can still be shown. */
  isWanted(): boolean;
}

export type RenderOutcome = RenderResult | 'invalid' | 'stale';

const FIXED_CONFIG = {
  startOnLoad: false,
  securityLevel: 'strict' as const,
  suppressErrorRendering: true,
  dompurifyConfig: { FORBID_TAGS: ['style', 'form', 'link', 'meta', 'base', 'iframe'] },
  // A diagram can set options in its own text, but not these.
  secure: [
    'secure',
    'securityLevel',
    'startOnLoad',
    'suppressErrorRendering',
    'maxTextSize',
    'maxEdges',
    'dompurifyConfig',
    'themeCSS',
  ],
};

let lastTask: Promise<unknown> = Promise.resolve();

/** Renders one diagram at a time, because mermaid's configuration is global. */
export function enqueueMermaidRender(task: RenderTask): Promise<RenderOutcome> {
  const outcome = lastTask.then(() => run(task));
  lastTask = outcome.catch(() => undefined);
  return outcome;
}

async function run({ id, code, config, isNewest, isWanted }: RenderTask): Promise<RenderOutcome> {
  if (!isNewest() || !isWanted()) return 'stale';
  const { default: mermaid } = await import('mermaid');
  if (!isWanted()) return 'stale';
  mermaid.initialize({ ...config, ...FIXED_CONFIG });
  const isValid = await mermaid.parse(code, { suppressErrors: true }).catch(() => false);
  if (!isWanted()) return 'stale';
  return isValid ? mermaid.render(id, code) : 'invalid';
}
