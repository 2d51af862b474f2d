import type { LinkTagParser, TagConfigs } from './tag-config';

/** Matches a URL up to the first character that can't be part of one, without trailing punctuation. */
const URL_PATTERN = /https?:\/\/[\w\-.~:/?#@!$&*+=%]*[\w\-~/#@$&*+=%]/gi;

export function findUrls(text: string): { url: string; start: number; end: number }[] {
  return [...text.matchAll(URL_PATTERN)].map(({ 0: url, index }) => ({
    url,
    start: index,
    end: index + url.length,
  }));
}

export function linkParsers({ linkTagConfig }: TagConfigs): LinkTagParser[] {
  return (typeof linkTagConfig === 'object' && linkTagConfig.parsers) || [];
}

export function findLinkParser(parsers: LinkTagParser[], url: string): LinkTagParser | undefined {
  // Unlike `test`, `search` keeps no position between calls with a global pattern.
  return parsers.find(({ test }) => (typeof test === 'function' ? test(url) : url.search(test) >= 0));
}

export function linkTagLabel(src: string): string {
  if (!URL.canParse(src)) return src;
  const { hostname, pathname, search } = new URL(src);
  return hostname.replace(/^www\./, '') + (pathname === '/' ? '' : pathname) + search;
}

export function safeHttpUrl(src: string): string | undefined {
  const url = URL.canParse(src.trim()) ? new URL(src.trim()) : undefined;
  return url?.protocol === 'http:' || url?.protocol === 'https:' ? url.href : undefined;
}
