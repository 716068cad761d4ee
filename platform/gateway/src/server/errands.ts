import { schemeOf } from './application-links';
import { browserPage, html, type Markup } from './browser-page';
import type { Gateway } from './gateway';
import { Reply, type Request } from './http';
import { Tickets } from './tickets';

/** Something that the application starts and the user completes in the browser. */
interface Errand<Subject> {
  path: string;
  title(subject: Subject): string;
  /** Returns the choices, with a button named "choice" for each value. */
  form(subject: Subject): Markup;
  /** Carries out the choice. Returns the link that leads back to the application, without its scheme. */
  finish(subject: Subject, choice: string): string;
}

/**
 * Serves the pages of an errand. Returns a function that starts one for the application that asks, and returns the
 * address to open.
 */
export function serveErrand<Subject>({ http, clock, url }: Gateway, { path, title, form, finish }: Errand<Subject>) {
  const tickets = new Tickets<{ subject: Subject; scheme: string }>(clock);
  const outdated = () =>
    browserPage('This page is no longer valid', html`<p>Start again from the application.</p>`, 410);

  http.onOpen(`GET ${path}?ticket`, ({ query }) => {
    const ticket = query.get('ticket') ?? '';
    const errand = tickets.find(ticket);
    if (!errand) return outdated();
    const { subject } = errand;
    const action = `${path}?ticket=${ticket}`;
    return browserPage(title(subject), html`<form method="post" action="${action}">${form(subject)}</form>`);
  });

  http.onOpen(`POST ${path}?ticket *`, ({ query, bytes }) => {
    const errand = tickets.redeem(query.get('ticket') ?? '');
    if (!errand) return outdated();
    const choice = new URLSearchParams(bytes.toString()).get('choice') ?? '';
    return new Reply(303, { location: `${errand.scheme}://${finish(errand.subject, choice)}` }, '');
  });

  return (request: Request, subject: Subject) =>
    `${url}${path}?ticket=${tickets.issue({ subject, scheme: schemeOf(request) })}`;
}
