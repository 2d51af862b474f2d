import { isPlainObject, type PlainObject } from '@ui-base/records/plain-object';
import { encodeSuggestedUri } from '@workspace-ui/compile/uri-rules';

/** Encodes the URIs that a card suggests, because the bot may spell them as they are listed. */
export function encodeSuggestions(cardType: string, payload: PlainObject): PlainObject {
  if (!['compile_source', 'compile_target', 'compile_skill'].includes(cardType)) return payload;
  const encoded = { ...payload };
  for (const key of ['suggested_value', 'suggested_values', 'candidates']) {
    if (key in payload) encoded[key] = encode(payload[key]);
  }
  return encoded;
}

function encode(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(encode);
  if (isPlainObject(value)) return { ...value, uri: encode(value.uri) };
  return typeof value === 'string' ? encodeSuggestedUri(value) : value;
}
