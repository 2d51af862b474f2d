import { expect, test } from 'vitest';
import { createGantrelConfig, createGoskConfig, resolveGantrelBid } from './observability.config';
import { PRODUCT_SETTINGS_VARIABLE } from './product.config';

const built = { [PRODUCT_SETTINGS_VARIABLE]: '{"monitoringId":"built-in"}' };

test.each([
  [{}, 'built-in'],
  [{ GANTREL_BID: ' shared ' }, 'shared'],
  [{ KX_GANTREL_BID: 'own', GANTREL_BID: 'shared' }, 'own'],
  [{ KX_GANTREL_BID: '  ', GANTREL_BID: 'shared' }, undefined],
  [{ GANTREL_BID: '' }, undefined],
])('with %j the monitoring id is %s', (environment, expected) => {
  expect(resolveGantrelBid({ ...built, ...environment })).toBe(expected);
});

test('a blank id switches monitoring off', () =>
  expect(createGantrelConfig(' ')).toEqual({ enabled: false }));

test('the allow-lists of two configurations are independent', () => {
  createGoskConfig().allowedEvents.length = 0;
  expect(createGoskConfig().allowedEvents).toContain('page_view');
});
