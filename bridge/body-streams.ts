import { ConnectionLimit, MAX_OPEN_DOWNLOADS } from './connection-limit';

type FetchBody = (signal: AbortSignal) => Promise<Response>;

const UNREAD_LIMIT_MS = 10_000;

/** The bodies of large downloads. Each takes a connection only while it is read, and is cancelled when it isn't. */
export class BodyStreams {
  readonly #connections = new ConnectionLimit(MAX_OPEN_DOWNLOADS);

  create(fetchBody: FetchBody): ReadableStream<Uint8Array> {
    const abort = new AbortController();
    let reading: Promise<ReadableStreamDefaultReader<Uint8Array>> | undefined;
    let unread: ReturnType<typeof setTimeout> | undefined;

    const reader = () => {
      reading ??= this.#connections
        .take(abort.signal)
        .then(async () => (await fetchBody(abort.signal)).body!.getReader());
      return reading;
    };
    const end = () => {
      clearTimeout(unread);
      // The main process lets go of a body only when its request ends, so an unread one is requested first.
      const release = () => abort.abort();
      reader().then(release, release);
    };
    const expectRead = (controller: ReadableStreamDefaultController) => {
      unread = setTimeout(() => {
        controller.error(new Error('The download was cancelled because nobody read it'));
        end();
      }, UNREAD_LIMIT_MS);
    };

    const pull = async (controller: ReadableStreamDefaultController<Uint8Array>) => {
      clearTimeout(unread);
      try {
        const { done, value } = await (await reader()).read();
        if (done) {
          end();
          controller.close();
        } else {
          controller.enqueue(value);
          expectRead(controller);
        }
      } catch (error) {
        end();
        throw error;
      }
    };
    return new ReadableStream({ start: expectRead, pull, cancel: end }, { highWaterMark: 0 });
  }
}
