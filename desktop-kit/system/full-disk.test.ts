import { expect, test } from 'vitest';
import { Journal } from './journal';

test('a full disk is named in place of its error code', () => {
  // Every write to this file of Linux fails like one to a full disk.
  expect(() => new Journal('/dev/full').append({})).toThrow('磁盘已满，无法写入 /dev');
});
