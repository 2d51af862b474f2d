import { toError } from '@shared/thrown-values';
import { isAbortLikeError } from '@workspace-ui/client/aborted-request';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { readSummary } from '@workspace-ui/server/content';

export interface DirectorySummary {
  abstract: string;
  overview: string;
  /** The message of a request that failed. */
  abstractError?: string;
  overviewError?: string;
}

/** Reads both summary levels. One that the server hasn't written yet is empty. Fails only when both requests do. */
export async function readDirectorySummary(
  client: KxClient,
  uri: string,
  options?: RequestOptions,
): Promise<DirectorySummary> {
  const read = async (level: 'abstract' | 'overview') => {
    try {
      return { text: await readSummary(client, uri, level, options) };
    } catch (error) {
      if (isAbortLikeError(error)) throw error;
      return { text: '', error: toError(error) };
    }
  };
  const [abstract, overview] = await Promise.all([read('abstract'), read('overview')]);
  if (abstract.error && overview.error) throw abstract.error;
  return {
    abstract: abstract.text,
    overview: overview.text,
    abstractError: abstract.error?.message,
    overviewError: overview.error?.message,
  };
}
