import { ApiPathBuilders, ApiPaths } from '@workspace-ui/client/api-paths';
import { isKxClientError } from '@workspace-ui/client/kx-client-error';
import { CommandError } from '../grammar/command-error';
import type { CommandSpec } from './command-spec';
import { URI } from './shared-arguments';

const PRIVACY_KEY = /^(?!\.\.?$)(?=.{1,255}$)[\w.-]*(@[\w.-]*)?$/;

const DENIED_CODES = ['PERMISSION_DENIED', 'FORBIDDEN'];
const UNAVAILABLE_CODES = [
  'UNIMPLEMENTED',
  'NOT_IMPLEMENTED',
  'NOT_SUPPORTED',
  'HTTP_404',
  'HTTP_405',
  'HTTP_501',
];
const REFUSED_BY_GATEWAY = /\bProxyMethod and ProxyPath are not allowed\b/i;

export const PRIVACY_COMMANDS: CommandSpec[] = [
  {
    name: 'privacy fields',
    skeleton: 'status',
    positional: [
      { name: 'category', pattern: PRIVACY_KEY, descriptionKey: 'privacy-category' },
      {
        name: 'target-key',
        valueKey: 'targetKey',
        pattern: PRIVACY_KEY,
        descriptionKey: 'privacy-target-key',
      },
    ],
    examples: ['kx privacy fields credential github'],
    execute({ category, targetKey }, { request }) {
      const path = ApiPathBuilders.privacyFields(String(category), String(targetKey));
      return request({ method: 'GET', path }).catch(mapPrivacyErrors);
    },
  },
  {
    name: 'privacy scan',
    skeleton: 'status',
    flags: [
      { ...URI, required: true, descriptionKey: 'privacy-scan-uri' },
      { name: 'fix', kind: 'boolean', defaultValue: false, descriptionKey: 'privacy-fix' },
      {
        name: 'node-limit',
        valueKey: 'node_limit',
        kind: 'integer',
        min: 1,
        max: 1000,
        descriptionKey: 'privacy-node-limit',
      },
    ],
    examples: ['kx privacy scan --uri halvet://~/resources/project'],
    execute: (body, { request }) =>
      request({ method: 'POST', path: ApiPaths.privacyScan, body }).catch(mapPrivacyErrors),
  },
];

function mapPrivacyErrors(error: unknown): never {
  if (!isKxClientError(error)) throw error;
  const { statusCode, code, message } = error;
  if (statusCode === 403 || DENIED_CODES.includes(code))
    throw new CommandError('privacyPermissionDenied', message);
  if (UNAVAILABLE_CODES.includes(code) || REFUSED_BY_GATEWAY.test(message))
    throw new CommandError('privacyUnavailable', message);
  throw error;
}
