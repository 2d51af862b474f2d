import { expect, test } from 'vitest';
import { isOpaqueChannelId } from './chat-names';

test.each([
  ['ou_abcdef', true],
  ['ou_abc', false],
  ['ada@im.wechat', true],
  ['o4Xk29fLq1', true],
  ['0123456789abcdef', true],
  ['Alice', false],
  ['operations', false],
  ['internationalisation', false],
])('%s is a channel’s own id: %s', (value, opaque) => expect(isOpaqueChannelId(value)).toBe(opaque));
