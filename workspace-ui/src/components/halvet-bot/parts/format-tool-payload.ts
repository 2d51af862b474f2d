import { isJsonText, prettyJson } from '@workspace-ui/components/command-console/results/pretty-json';

export interface ToolPayload {
  code: string;
  language: 'json' | 'text';
}

/** JSON texts are indented without being parsed, so that long numbers keep all their digits. */
export function formatToolPayload(value: unknown): ToolPayload {
  if (value == null) return { code: '', language: 'text' };
  if (typeof value !== 'string') return { code: JSON.stringify(value, null, 2), language: 'json' };
  return isJsonText(value)
    ? { code: prettyJson(value), language: 'json' }
    : { code: value, language: 'text' };
}
