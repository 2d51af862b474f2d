import { expect, test } from 'vitest';
import { brokenRule, layerOf } from './layer-rules.js';

test.each([
  ['renderer/pages/a.tsx', 'sample-server/start.ts', /"renderer\/pages\/\*" may not import "sample-server"/],
  ['renderer/state/a.ts', 'renderer/pages/b.tsx', /may not import "renderer\/pages\/\*"/],
  ['src/shared/a.ts', 'src/main/main.ts', /may not import "src\/main\/\*"/],
  ['desktop-kit/a.ts', 'config/product.config.ts', /may not import "config"/],
  ['agent-ui/src/a.tsx', 'workspace-ui/src/i18n/translate.ts', /may not import/],
  ['agent-ui/src/a.test.tsx', 'workspace-ui/src/testing/render.tsx', /may not import/],
  ['workspace-ui/src/notices/a.tsx', 'workspace-ui/src/components/b/b.tsx', /may not import/],
  ['renderer/pages/agents/a.ts', 'renderer/pages/activity/b.ts', /may not import/],
  ['src/main/features/credentials/a.ts', 'src/main/features/activity/b.ts', /may not import/],
  ['src/main/features/a/a.ts', 'src/main/features/a/testing/home.ts', /test support/],
])('%s may not import %s', (importer, imported, rule) => {
  expect(brokenRule(importer, imported)).toMatch(rule);
});

test.each([
  ['renderer/app.tsx', 'renderer/pages/a.tsx'],
  ['renderer/pages/a.test.tsx', 'workspace-ui/src/testing/render.tsx'],
  ['workspace-ui/src/tasks/a.test.tsx', 'workspace-ui/src/provider/b.tsx'],
  ['src/main/features/a/a.test.ts', 'sample-server/start.ts'],
])('%s may import %s', (importer, imported) => {
  expect(brokenRule(importer, imported)).toBeUndefined();
});

test.each(['tools/a.ts', 'renderer/widgets/a.ts', 'src/a.ts'])('%s is in no layer', (file) => {
  expect(layerOf(file)).toBeUndefined();
});
