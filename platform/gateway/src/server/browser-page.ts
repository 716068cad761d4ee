import { Reply } from './http';

/** A piece of a page's markup. The `html` tag escapes everything that was inserted. */
export class Markup {
  constructor(readonly source: string) {}
}

export function html(parts: TemplateStringsArray, ...values: (string | number | Markup | readonly Markup[])[]): Markup {
  return new Markup(String.raw({ raw: parts }, ...values.map(sourceOf)));
}

function sourceOf(value: string | number | Markup | readonly Markup[]): string {
  if (value instanceof Markup) return value.source;
  if (Array.isArray(value)) return value.map(sourceOf).join('\n');
  return String(value).replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);
}

/** Returns a page for the user's browser, for steps that the application can't do itself. */
export function browserPage(title: string, body: Markup, status = 200): Reply {
  const page = html`<!doctype html>
<html lang="en">
<title>${title}</title>
<style>
body { font: 16px/1.5 system-ui; max-width: 28rem; margin: 20vh auto; padding: 0 1rem; color-scheme: light dark }
button { font: inherit; padding: 0.25rem 1rem }
</style>
<h1>${title}</h1>
${body}
</html>
`;
  return new Reply(status, { 'content-type': 'text/html; charset=utf-8', 'cache-control': 'no-store' }, page.source);
}
