/*
 * Renders a single HTML page with the connection details, the services, example commands and the
 * latest requests. The record and the recorder are read anew on each visit, so a reload shows the
 * current state. Styles are inline, and the page loads nothing else.
 */
import { PRODUCT_SETTINGS_VARIABLE } from '@config/product.config';
import { file } from '../http/answer';
import { get, type Route } from '../http/route';
import type { SampleServerRecord } from '../server-record';
import type { Recorder } from './recorder';

/**
 * Pairs of what is imitated and how. They go into the page as they stand, so a `<` or `&` would
 * have to be written as an entity.
 */
const IMITATIONS = [
  ['Searching by meaning', 'counts the words that a text shares with the query'],
  ['Extracting memories', 'makes an event of each conversation, and preferences of what sounds lasting'],
  ['Compiling', 'writes one short page for each source'],
  ['Fetching from outside', 'writes a page that names the address'],
  ['The bot', 'follows a script, though what its tools do is real'],
  ['Speech', 'hears and says the same sentences every time'],
];
const SHOWN_REQUESTS = 12;

/** The page that a developer sees on opening the server in a browser. */
export function startPageRoute(record: () => Omit<SampleServerRecord, 'control'>, recorder: Recorder): Route {
  // `record` is called inside the handler, not once when the route is built, so the page follows
  // later changes in what it returns.
  return get('/', ({ headers }) => {
    const { services, apiKey, email, password, productSettings } = record();
    // Takes the host by which the browser reached the page, so that the curl examples carry a
    // matching name and port.
    const control = `http://${headers.host}`;
    const row = (name: string, value: string) =>
      `<tr><th>${escapeHtml(name)}</th><td><code>${escapeHtml(value)}</code></td></tr>`;
    // The recorder appends, so the last 12 are the newest, and reversing puts the latest on top.
    // `slice` makes a copy, which keeps `reverse` from reordering the recorder's own list. A
    // request without `end` is still in progress.
    const requests = recorder.requests
      .slice(-SHOWN_REQUESTS)
      .reverse()
      .map(
        ({ service, method, path, status, end }) =>
          `<tr><td>${service}</td><td><code>${method} ${escapeHtml(path)}</code></td><td>${status ?? ''} ${end ?? 'under way'}</td></tr>`,
      );
    // The start command puts the settings in single quotes, so that a POSIX shell passes the
    // JSON's double quotes on unchanged. Joining an empty request list gives an empty string,
    // which is falsy and brings up the `None yet` row.
    return file(
      `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<title>Quorindale sample server</title>
<style>
  body { max-width: 860px; margin: 48px auto; padding: 0 24px; font: 15px/1.6 system-ui, sans-serif; color: #1d2129; }
  h1 { font-size: 26px; margin-bottom: 4px; } h2 { font-size: 17px; margin: 36px 0 8px; }
  p { margin: 4px 0 12px; color: #4e5969; }
  table { border-collapse: collapse; width: 100%; } th, td { text-align: left; padding: 6px 12px 6px 0; border-bottom: 1px solid #e5e6eb; vertical-align: top; }
  th { font-weight: 500; width: 240px; } code { font: 13px/1.5 ui-monospace, monospace; overflow-wrap: anywhere; }
  pre { background: #f7f8fa; padding: 12px 16px; border-radius: 8px; white-space: pre-wrap; }
</style>
<h1>Quorindale sample server</h1>
<p>For development and tests, on this machine only. Nothing here is safe for real data.</p>
<h2>Connect</h2>
<table>
${row('Base URL', services.api)}${row('API key', apiKey)}${row('E-mail', email)}${row('Password', password)}
</table>
<p>To sign in by e-mail, start the client with this server as its hosted service:</p>
<pre>${escapeHtml(`${PRODUCT_SETTINGS_VARIABLE}='${JSON.stringify(productSettings)}' npm start`)}</pre>
<h2>What it only imitates</h2>
<table>${IMITATIONS.map(([what, how]) => `<tr><th>${what}</th><td>${how}</td></tr>`).join('')}</table>
<h2>Services</h2>
<table>${Object.entries(services)
        .map(([name, address]) => row(name, address))
        .join('')}</table>
<h2>Faults on demand</h2>
<p>Until they are removed, or for a number of <code>times</code>. The README lists all switches.</p>
<pre>curl ${control}/faults -d '{"path":"/fs/ls","refuse":{"status":500,"code":"INTERNAL"},"times":2}'
curl -X DELETE ${control}/faults</pre>
<h2>Latest requests</h2>
<table>${requests.join('') || '<tr><td>None yet</td></tr>'}</table>
</html>
`,
      'index.html',
    );
  });
}

/**
 * Replaces `&` first, because the other order would escape the ampersand of a fresh `&lt;` again.
 * Quotes stay as they are, so the result suits element text but not attribute values.
 */
function escapeHtml(text: string): string {
  return text.replace(/&/g, '&amp;').replace(/</g, '&lt;');
}
