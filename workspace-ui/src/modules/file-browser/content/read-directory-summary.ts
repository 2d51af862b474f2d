import { uriBaseName } from '@shared/slash-paths';
import { toError } from '@shared/thrown-values';
import { isAbortLikeError } from '@workspace-ui/client/aborted-request';
import { ApiPaths } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';

export interface DirectorySummary {
  abstract: string;
  overview: string;
  /** The message of a request that failed. */
  abstractError?: string;
  overviewError?: string;
}

const ABSTRACT_NOT_READY = /^# halvet:\/\/.* \[Directory abstract is not ready\]$/;
const OVERVIEW_NOT_READY = /^# (.*)\n\n\[Directory overview is not ready\]$/;

/** Reads both summary levels. One that the server hasn't written yet is empty. Fails only when both requests do. */
export async function readDirectorySummary(
  client: KxClient,
  uri: string,
  options?: RequestOptions,
): Promise<DirectorySummary> {
  const read = async (path: string) => {
    try {
      const answer = await client.request({ method: 'GET', path, query: { uri }, options });
      return { text: typeof answer === 'string' && !isPlaceholder(answer, uri) ? answer : '' };
    } catch (error) {
      if (isAbortLikeError(error)) throw error;
      return { text: '', error: toError(error) };
    }
  };
  const [abstract, overview] = await Promise.all([
    read(ApiPaths.contentAbstract),
    read(ApiPaths.contentOverview),
  ]);
  if (abstract.error && overview.error) throw abstract.error;
  return {
    abstract: abstract.text,
    overview: overview.text,
    abstractError: abstract.error?.message,
    overviewError: overview.error?.message,
  };
}

function isPlaceholder(answer: string, uri: string): boolean {
  const text = answer.trimEnd().replaceAll('\r\n', '\n');
  const heading = OVERVIEW_NOT_READY.exec(text)?.[1];
  return (
    ABSTRACT_NOT_READY.test(text) || heading === uriBaseName(uri) || heading?.startsWith('halvet://') === true
  );
}
