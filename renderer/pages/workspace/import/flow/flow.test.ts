import { expect, test } from 'vitest';
import { createLocalUploadTranslate } from '../local/local-upload-texts';
import {
  formatLocalFileSize,
  LOCAL_UPLOAD_MAX_FILE_BYTES,
  validateLocalUploadFile,
} from '../local/validate-local-upload-file';
import { normalizeTargetDirectory, personalResourcesRoot } from './resource-roots';

test.each([
  [' halvet://resources/docs/// ', 'halvet://resources/docs/'],
  ['halvet://user/a', 'halvet://user/a/'],
  ['halvet://', 'halvet://resources/'],
  ['halvet:////', 'halvet://resources/'],
  ['HALVET://user/a', 'halvet://resources/'],
])('the target %j is %s', (text, expected) => expect(normalizeTargetDirectory(text)).toBe(expected));

test.each([
  [undefined, 'halvet://~/resources/'],
  [' default ', 'halvet://~/resources/'],
  ['李 a/b', 'halvet://user/李 a%2Fb/resources/'],
])('the personal root of %j is %s', (userId, expected) =>
  expect(personalResourcesRoot(userId)).toBe(expected),
);

test.each([
  [209_682_432, undefined],
  [209_682_433, 'Max size: 200MB'],
])('the size check of %i bytes says %s', (size, expected) => {
  const translate = createLocalUploadTranslate('en-US');
  expect(validateLocalUploadFile({ size }, LOCAL_UPLOAD_MAX_FILE_BYTES, formatLocalFileSize, translate)).toBe(
    expected,
  );
});
