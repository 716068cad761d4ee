import type { Clock } from './clock';
import type { Feeds } from './feeds';
import type { Files } from './files';
import type { Http } from './http';
import type { Owner } from './owner';
import type { Secrets } from './secrets';
import type { SignIns } from './sign-ins';
import type { Sockets } from './sockets';
import type { Store } from './store';

/** What all resources are built on. */
export interface Gateway {
  http: Http;
  sockets: Sockets;
  store: Store;
  clock: Clock;
  /** Returns a new, unique id. */
  newId(): string;
  files: Files;
  secrets: Secrets;
  owner: Owner;
  /** The address at which the gateway listens. */
  url: string;
  signIns: SignIns;
  /** The notifications of each user. Their channels also carry all changes of the user's records. */
  users: Feeds;
  /** Fires when the gateway ends. Nothing may be written after that. */
  closing: AbortSignal;
  /** The command that turns speech into text. */
  transcriber: string | undefined;
}
