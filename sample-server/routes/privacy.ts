/*
 * Returns privacy fields from a JSON file in the user's tree, and scans content for secrets.
 */
import { numberField } from '@shared/untyped-input';
import { ok } from '../http/answer';
import { bodyFields, required } from '../http/call';
import { get, post } from '../http/route';
import { scanForSecrets } from '../state/privacy';
import type { RestRoute } from './rest-call';

export function privacyRoutes(): RestRoute[] {
  return [
    get('/api/v1/privacy-configs/:category/:key/fields', ({ files, params }) => {
      // The category and key are merely echoed in the answer; the same file is read for each pair.
      const fields = JSON.parse(files.text(files.locate('halvet://~/privacy/fields.json')));
      return ok({ category: params.category, target_key: params.key, fields });
    }),
    post('/api/v1/privacy-configs/scan', (call) => {
      const body = bodyFields(call);
      const uri = call.files.locate(required(body.uri, 'uri'));
      // Only a literal true asks for fixing. Without node_limit, 1000 is passed.
      return ok(scanForSecrets(call.files, uri, body.fix === true, numberField(body, 'node_limit') ?? 1000));
    }),
  ];
}
