/*
 * Checks that 5000 ids which share a prefix and differ only in their trailing number are still cut
 * into groups of fewer than 500 rows.
 */
import type { TreeRow } from '@workspace-ui/components/directory-tree/tree-row';
import { expect, test } from 'vitest';
import { groupRows } from './group-rows';

test.each(['halvet://resources/a/', 'halvet://user/s/sessions/session-'])(
  'rows numbered after %s form no huge group',
  (prefix) => {
    const rows = Array.from({ length: 5000 }, (_, index) => ({ id: prefix + index, depth: 0 }) as TreeRow);
    const sizes = groupRows(rows).groups.map((group) => group.rows.length);
    expect(Math.max(...sizes)).toBeLessThan(500);
  },
);
