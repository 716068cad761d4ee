import { html } from '../frame/browser-page';
import { serveErrand } from '../frame/errands';
import { type Fields, isListOf, isObject, isOneOf, isText } from '../frame/fields';
import type { Gateway } from '../frame/gateway';
import { needOffer, type Offer } from './integration-offer';
import type { Integrations } from './integrations';
import type { McpServer, NewMcpServer } from './mcp-servers';
import { people } from './people';

/** A sign-in to a service, which the person does in the browser. */
interface SignIn {
  /** The slug by which the catalog knows the service. */
  connector: string;
  name: string;
  accounts: readonly string[];
  /** Gives the id of the server, if it is one that the user has added. */
  connect(account: string): Promise<string> | string;
}

export function serveIntegrations({ http }: Gateway, integrations: Integrations) {
  const { servers } = integrations;

  const openSignIn = serveErrand<SignIn>(http, {
    path: '/connect',
    title: ({ name }) => `Connect ${name}`,
    form: ({ name, accounts }) => html`
<p>May the agent use ${name} for you? This page stands in for the one of ${name}: nothing leaves your machine.</p>
${accounts.map((account) => html`<p><button name="choice" value="${account}">Continue as ${account}</button></p>`)}
<p><button name="choice" value="">Cancel</button></p>`,
    async finish({ connector, accounts, connect }, account) {
      const isAllowed = accounts.includes(account);
      const server_id = isAllowed ? await connect(account) : '';
      const result = { status: isAllowed ? 'ok' : 'cancelled', connector, server_id };
      return `vorn://oauth/complete?${new URLSearchParams(result)}`;
    },
  });

  const signInToOffer = (userId: string, offer: Offer, accounts: readonly string[]): SignIn => ({
    connector: offer.slug,
    name: offer.display_name,
    accounts,
    connect(account) {
      integrations.connect(userId, offer, account);
      return '';
    },
  });

  const signInToServer = (
    userId: string,
    { slug, name, description }: Pick<McpServer, 'slug' | 'name' | 'description'>,
    connect: SignIn['connect'],
  ): SignIn => ({ connector: slug, name: description ?? name, accounts: accountsOf(userId).slice(0, 1), connect });

  const readServer = (userId: string, body: Fields, auth_mode: McpServer['auth_mode']): NewMcpServer => {
    const [name, url] = [body.need('name', isText), body.need('url', isWebAddress)];
    return {
      slug: integrations.slugForServer(userId, name, url),
      name,
      url,
      description: body.get('description', isText),
      auth_mode,
      headers: body.get('headers', isHeaders) ?? {},
      secretHeaders: body.get('secret_headers', isListOf(isText)) ?? [],
    };
  };

  http.on('GET /api/integrations/catalog', (_, { userId }) => ({ integrations: integrations.catalog(userId) }));

  http.on('POST /api/integrations/oauth/start', (request, { userId }) => {
    const { body } = request;
    if (body.need('kind', isOneOf('catalog', 'custom')) === 'catalog') {
      const offer = needOffer(body.need('integration', isText));
      return { authorize_url: openSignIn(request, signInToOffer(userId, offer, accountsOf(userId))) };
    }
    const server = readServer(userId, body, 'oauth');
    const connect = async () => (await servers.put(userId, server)).id;
    return { authorize_url: openSignIn(request, signInToServer(userId, server, connect)) };
  });

  http.on('POST /api/integrations/static-mcp', async ({ body, signal }, { userId }) => {
    const server = await servers.put(userId, readServer(userId, body, 'static_headers'));
    return { server, test: await integrations.test(userId, { server }, signal) };
  });

  http.on('POST /api/integrations/{storage}/{slug}/test', ({ params: { storage, slug }, signal }, { userId }) =>
    integrations.test(userId, integrations.find(userId, storage, slug), signal),
  );

  http.on('POST /api/integrations/{storage}/{slug}/reconnect', (request, { userId }) => {
    const { storage, slug } = request.params;
    const target = integrations.find(userId, storage, slug);
    const signIn =
      'server' in target
        ? signInToServer(userId, target.server, () => target.server.id)
        : signInToOffer(userId, target.offer, [target.connection.account]);
    return { authorize_url: openSignIn(request, signIn) };
  });

  http.on('DELETE /api/integrations/{storage}/{slug}', ({ params: { storage, slug } }, { userId }) =>
    integrations.disconnect(userId, integrations.find(userId, storage, slug)),
  );
}

/** With which a person can sign in elsewhere. */
function accountsOf(userId: string): string[] {
  const email = people.find(({ id }) => id === userId)?.email ?? '';
  return [email, email.replace('@', '@home.')];
}

const isWebAddress = (value: unknown): value is string =>
  isText(value) && URL.canParse(value) && /^https?:$/.test(new URL(value).protocol);

function isHeaders(value: unknown): value is Record<string, string> {
  if (!isObject(value) || !Object.values(value).every(isText)) return false;
  try {
    new Headers(value as Record<string, string>);
    return true;
  } catch {
    return false;
  }
}
