/*
 * Answers a client's requests from files held in memory, for use in tests. Each request is
 * recorded, then offered to the interceptor, and answered from the file map if that returns
 * nothing. The map is read anew every time, so a test may change it between requests. Writes are
 * accepted but change no file.
 */
import { createKxClient } from '@workspace-ui/client/create-kx-client';
import type { FetchFunction } from '@workspace-ui/client/kx-client';
import { refusal } from '@workspace-ui/testing/scripted-client';

type Query = Record<string, string>;

/** Returns the answer to a request, or nothing to leave it to the server. May wait. */
type Interceptor = (path: string, query: Query) => Response | undefined | Promise<Response | undefined>;

export const ok = (result: unknown, more = {}) => Response.json({ status: 'ok', result, ...more });

/** A tree in memory, small enough to set up in one line. Directories exist through the files below them. */
export class FakeTreeServer {
  /** The text of each file, by its path after `halvet://`. */
  readonly files: Map<string, string>;
  readonly requests: { path: string; query: Query; body?: Query }[] = [];
  /** When files were last changed, by their path. */
  readonly modTimes = new Map<string, string>();
  intercept: Interceptor = () => undefined;

  constructor(files: readonly string[] | Record<string, string>) {
    // Given a plain list, each file's text is its own path.
    this.files = new Map(Array.isArray(files) ? files.map((path) => [path, path]) : Object.entries(files));
  }

  readonly fetch: FetchFunction = async (address, init) => {
    const url = new URL(address, 'http://server');
    const path = url.pathname.replace('/api/v1/', '');
    const query = Object.fromEntries(url.searchParams);
    // Recorded before the interceptor runs, so requests that it delays or refuses are listed too.
    this.requests.push({
      path,
      query,
      body: typeof init?.body === 'string' ? JSON.parse(init.body) : undefined,
    });
    const answer = (await this.intercept(path, query)) ?? this.#answer(path, query);
    // A request aborted while the interceptor was waiting rejects here, but only once that wait is
    // over.
    init?.signal?.throwIfAborted();
    return answer;
  };

  /**
   * Has to follow fetch, because class fields are initialized in order.
   */
  readonly client = createKxClient({ fetch: this.fetch });

  queries(path: string): Query[] {
    return this.requests.filter((request) => request.path === path).map(({ query }) => query);
  }

  #answer(path: string, { uri = '', offset = '0', limit = '-1', node_limit = '200' }: Query): Response {
    const node = uri.replace('halvet://', '').replace(/^~/, 'user/u1');
    const text = this.files.get(node);
    const children = this.#childrenOf(node);
    if (path === 'content/write') return ok({});
    // Comes after the write, which may name a new path. An empty tree has no root either.
    if (text === undefined && !children.length) return refusal(404, 'NOT_FOUND');
    // With 450 children, offset 200 and limit 200, the page ends at 400 and more remain.
    const end = +offset + +node_limit;
    if (path === 'fs/ls') return ok(children.slice(+offset, end), { has_more: children.length > end });
    if (path === 'fs/stat') return ok({ uri: `halvet://${node}`, isDir: text === undefined });
    if (path === 'fs/attrs') return ok({ attrs: {} });
    if (path === 'compile/configs') return ok({ configs: [] });
    if (path !== 'content/read') return ok([]);
    return ok(
      text
        ?.split(/(?<=\n)/)
        .slice(0, limit === '-1' ? undefined : +limit)
        .join(''),
    );
  }

  #childrenOf(directory: string) {
    // The slash keeps doc from matching docs/a. The root's prefix stays empty and matches every
    // file.
    const prefix = directory && `${directory}/`;
    const below = [...this.files.keys()].filter((path) => path.startsWith(prefix));
    // Files a/b/c and a/b/d both give b below a, and the set lists it once.
    const names = new Set(below.map((path) => path.slice(prefix.length).split('/')[0]));
    return [...names].sort().map((name) => ({
      uri: `halvet://${prefix}${name}`,
      isDir: !this.files.has(prefix + name),
      modTime: this.modTimes.get(prefix + name),
    }));
  }
}
