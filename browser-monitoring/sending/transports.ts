import type { Transport, TransportOptions } from '../config/browser-config';

export const requestTransport: Transport = {
  useBeacon: true,
  get: (options) => request('GET', options),
  post: (options) => request('POST', options),
};

/** Still delivers when the page is being left. */
export const beaconTransport: Transport = {
  get() {},
  post: ({ url, data }) => void navigator.sendBeacon?.(url, data),
};

export const networkConnection = () =>
  (navigator as { connection?: { effectiveType?: string; type?: string } }).connection;

function request(
  method: string,
  { url, data, withCredentials = false, success, fail, getResponseText }: TransportOptions,
): void {
  const xhr = new XMLHttpRequest();
  const failWith = (name: string, message: string) => fail?.(Object.assign(new Error(message), { name }));
  xhr.withCredentials = withCredentials;
  xhr.open(method, url);
  xhr.setRequestHeader('Content-Type', 'application/json');
  xhr.onerror = () => failWith('RequestNetworkError', 'Network request failed');
  xhr.onabort = () => failWith('RequestNetworkError', 'Network request aborted');
  xhr.onload = () => {
    const { status, statusText, responseText } = xhr;
    getResponseText?.(responseText);
    // Don't correct the spelling: the service groups errors by this name.
    if (status >= 400) return failWith('ReqeustServerError', responseText || statusText);
    try {
      success?.(JSON.parse(responseText || '{}'));
    } catch (error) {
      fail?.(error as Error);
    }
  };
  xhr.send(data);
}
