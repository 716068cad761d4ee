import { refuseUnknown } from './fields';
import { GatewayError } from './gateway-error';

/** The names in braces. `{id}` stands for one segment of the path, and `{path*}` for all the rest. */
export type ParamNames<Pattern extends string> = Pattern extends `${string}{${infer Name}}${infer Rest}`
  ? (Name extends `${infer Long}*` ? Long : Name) | ParamNames<Rest>
  : never;

export class Routes<Handler> {
  readonly #routes: { path: RegExp; parameters: string[]; members: string[]; handler: Handler }[] = [];

  /**
   * `pattern` is a method and a path, with all that a request may have: the parameters of the query, as in
   * "GET /api/tasks?limit&offset", and the members of the body, as in "PATCH /api/tasks/{id} title project_id".
   */
  add(pattern: string, handler: Handler) {
    const [method, address = '', ...members] = pattern.split(' ');
    const [path = '', ...parameters] = address.split(/[?&]/);
    const source = path
      .replace(/[.]/g, '\\.')
      .replace(/\{(\w+)(\*?)\}/g, (_, name, long) => `(?<${name}>${long ? '.+' : '[^/]+'})`);
    this.#routes.push({ path: new RegExp(`^${method} ${source}$`), parameters, members, handler });
  }

  /** `address` is a path with its query. */
  find(method: string, address: string) {
    const { pathname, searchParams: query } = new URL(`http://localhost${address}`);
    for (const { path, parameters, members, handler } of this.#routes) {
      const match = path.exec(`${method} ${pathname}`);
      if (!match) continue;
      refuseUnknown(query.keys(), parameters);
      return { handler, params: decode(match.groups ?? {}), query, members };
    }
    throw new GatewayError(404, 'NOT_FOUND', `There is no ${method} ${pathname}.`);
  }
}

function decode(params: Record<string, string>): Record<string, string> {
  try {
    return Object.fromEntries(Object.entries(params).map(([name, value]) => [name, decodeURIComponent(value)]));
  } catch {
    throw new GatewayError(400, 'INVALID_REQUEST', 'The address is not encoded soundly.');
  }
}
