import type { Clock } from './clock';
import type { Feeds } from './feeds';
import type { Files } from './files';
import type { Http } from './http';
import type { Owner } from './owner';
import type { Secrets } from './secrets';
import type { SignIns } from './sign-ins';
import type { Sockets } from './sockets';
import type { Store } from './store';

/** What every resource builds on. */
export interface Gateway {
  http: Http;
  sockets: Sockets;
  store: Store;
  clock: Clock;
  /** Returns an id that nothing else has. */
  newId(): string;
  files: Files;
  secrets: Secrets;
  owner: Owner;
  /** Where it listens. */
  url: string;
  signIns: SignIns;
  /** Each user's notifications; their channel also carries every change of the user's records. */
  users: Feeds;
  /** Fires when the gateway ends: nothing may be written from then on. */
  closing: AbortSignal;
  /** The command that writes down speech. */
  transcriber: string | undefined;
}
