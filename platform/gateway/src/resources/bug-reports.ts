/*
 * Takes a report as a form, writes its bundle and screenshot to `files` under a new id, and then
 * stores a record with the texts. The open routes look up that record first, and build the page or
 * send a file from it. The id forms the link, while the shorter `identifier` is for people to
 * read.
 */
import { browserPage, html } from '../server/browser-page';
import type { Gateway } from '../server/gateway';
import { GatewayError } from '../server/gateway-error';
import { Reply, type Request } from '../server/http';

interface BugReport {
  identifier: string;
  note: string;
  /** The latest errors in the client's log. */
  errors: string;
  hasScreenshot: boolean;
  created_at: string;
}

/** Stores bug reports as files beside the state, and serves a page for each. */
export function serveBugReports({ http, store, files, clock, newId, url, closing }: Gateway) {
  const reports = () => store.read<BugReport>('bug-reports');

  http.on('POST /api/bugreport *', async (request) => {
    const form = await readForm(request);
    const [note, errors, bundle, screenshot] = ['note', 'errors', 'bundle', 'screenshot'].map((name) => form.get(name));
    // `form.get` gives null for an absent field, so this demands that the texts are present,
    // though they may be empty. The screenshot is optional.
    if (typeof note !== 'string' || typeof errors !== 'string' || !(bundle instanceof File)) {
      throw new GatewayError(400, 'INVALID_REQUEST', 'A report has a note, the last errors and a bundle.');
    }
    const id = newId();
    // Both files are written before the record, so a report can't be found while its files are
    // still arriving.
    await files.write(`${id}.zip`, bundle.stream());
    // Text in this field counts as no screenshot.
    const hasScreenshot = screenshot instanceof File;
    if (hasScreenshot) await files.write(`${id}.png`, screenshot.stream());
    // Stops a report whose files were finished only after the gateway began to close, before it
    // gets a record.
    closing.throwIfAborted();
    // Counted after the last `await`, so that another upload can't come between the count and the
    // write and get the same number. With 4 reports stored, the next is BUG-5.
    const identifier = `BUG-${reports().size + 1}`;
    store.write('bug-reports', id, { identifier, note, errors, hasScreenshot, created_at: clock.timestamp() });
    return { identifier, url: `${url}/bug-reports/${id}` };
  });

  // Anyone with the link may see a report, since its id can't be guessed.
  http.onOpen('GET /bug-reports/{id}', ({ params: { id } }) => {
    const { identifier, note, errors, hasScreenshot, created_at } = find(id);
    return browserPage(
      identifier,
      html`
<p>${created_at}</p>
<p style="white-space: pre-wrap">${note}</p>
<p><a href="/bug-reports/${id}/bundle.zip">Logs and system facts</a></p>
${hasScreenshot ? [html`<img src="/bug-reports/${id}/screenshot.png" alt="" style="max-width: 100%">`] : []}
<pre style="overflow: auto">${errors}</pre>`,
    );
  });
  http.onOpen('GET /bug-reports/{id}/bundle.zip', ({ params }) => sendFile(params.id, 'zip', 'application/zip'));
  http.onOpen('GET /bug-reports/{id}/screenshot.png', ({ params }) => sendFile(params.id, 'png', 'image/png'));

  function find(id: string): BugReport {
    const report = reports().get(id);
    if (!report) throw missing();
    return report;
  }

  async function sendFile(id: string, extension: string, type: string) {
    // Called for its error alone: an id without a report ends here, before any file is read.
    find(id);
    const bytes = await files.read(`${id}.${extension}`);
    // Reached, for example, when somebody asks for the screenshot of a report that has none.
    if (!bytes) throw missing();
    return new Reply(200, { 'content-type': type }, bytes);
  }
}

const missing = () => new GatewayError(404, 'REPORT_NOT_FOUND', 'There is no such report.');

function readForm({ bytes, headers }: Request): Promise<FormData> {
  // A `Response` is built just for its form parser. The content type must be passed on, since it
  // holds the boundary between the parts of the form.
  const response = new Response(new Uint8Array(bytes), { headers: { 'content-type': headers['content-type'] ?? '' } });
  return response.formData().catch(() => {
    throw new GatewayError(400, 'INVALID_REQUEST', 'The report is not a form.');
  });
}
