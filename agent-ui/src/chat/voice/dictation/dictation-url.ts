export interface DictationAddress {
  /** The complete address. When it is given, no key is added. */
  serviceUrl?: string;
  /** The recognition endpoint without a query: `dictationUrl` of the product settings. */
  endpoint?: string;
  apiKey?: string;
  resourceId?: string;
}

/** Returns an empty string when the configuration is incomplete. The result holds the key: never log it. */
export function buildDictationUrl({
  serviceUrl = '',
  endpoint = '',
  apiKey = '',
  resourceId = 'grast.fernelasr.stream.duration',
}: DictationAddress): string {
  if (serviceUrl.trim()) return serviceUrl.trim();
  if (!endpoint.trim() || !apiKey.trim()) return '';
  return `${endpoint.trim()}?${new URLSearchParams({ api_key: apiKey.trim(), api_resource_id: resourceId })}`;
}
