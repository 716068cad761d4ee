import { GatewayError } from './gateway-error';

/** The names in braces. `{id}` stands for one segment of the path, and `{path*}` for all the rest. */
export type ParamNames<Pattern extends string> = Pattern extends `${string}{${infer Name}}${infer Rest}`
  ? (Name extends `${infer Long}*` ? Long : Name) | ParamNames<Rest>
  : never;

export class Routes<Handler> {
  readonly #routes: { path: RegExp; handler: Handler }[] = [];

  /** `pattern` is a method and a path: "GET /api/tasks/{id}". */
  add(pattern: string, handler: Handler) {
    const path = pattern
      .replace(/[.]/g, '\\.')
      .replace(/\{(\w+)(\*?)\}/g, (_, name, long) => `(?<${name}>${long ? '.+' : '[^/]+'})`);
    this.#routes.push({ path: new RegExp(`^${path}$`), handler });
  }

  find(method: string, path: string): { handler: Handler; params: Record<string, string> } {
    for (const route of this.#routes) {
      const match = route.path.exec(`${method} ${path}`);
      if (match) return { handler: route.handler, params: decode(match.groups ?? {}) };
    }
    throw new GatewayError(404, 'NOT_FOUND', `There is no ${method} ${path}.`);
  }
}

function decode(params: Record<string, string>): Record<string, string> {
  try {
    return Object.fromEntries(Object.entries(params).map(([name, value]) => [name, decodeURIComponent(value)]));
  } catch {
    throw new GatewayError(400, 'INVALID_REQUEST', 'The address is not encoded soundly.');
  }
}
