/*
 * Seals texts with one key, which lies among the gateway's files while the sealed rows lie in its
 * store, so that a row can't be opened without the other place.
 */
import { createCipheriv, createDecipheriv, randomBytes, randomUUID } from 'node:crypto';
import type { Gateway } from './gateway';

const ALGORITHM = 'aes-256-gcm';
const IV_BYTES = 12;
const TAG_BYTES = 16;

/** Texts that the gateway must be able to use and nobody else may read, not even with the state file in hand. */
export class Secrets {
  /**
   * Holds the promise instead of the key, so that simultaneous first calls share one read and
   * can't create two different keys.
   */
  #key: Promise<Uint8Array> | null = null;

  constructor(private readonly gateway: Gateway) {}

  /** Gives the name under which the secret is kept. */
  async keep(secret: string): Promise<string> {
    const key = await this.#readKey();
    // Reading the key may take a while, and nothing may be written once the gateway is closing.
    this.gateway.closing.throwIfAborted();
    // GCM breaks if an IV repeats under the same key, so each secret gets a fresh one.
    const iv = randomBytes(IV_BYTES);
    const cipher = createCipheriv(ALGORITHM, key, iv);
    const sealed = Buffer.concat([cipher.update(secret, 'utf8'), cipher.final()]);
    const ref = randomUUID();
    // Bytes 0 to 11 are the IV, 12 to 27 the tag, and the text starts at 28. `reveal` cuts at the
    // same places.
    this.gateway.store.write('secrets', ref, {
      sealed: Buffer.concat([iv, cipher.getAuthTag(), sealed]).toString('base64'),
    });
    return ref;
  }

  async reveal(ref: string): Promise<string> {
    const row = this.gateway.store.read<{ sealed: string }>('secrets').get(ref);
    if (!row) throw new Error(`There is no secret ${ref}.`);
    const bytes = Buffer.from(row.sealed, 'base64');
    const decipher = createDecipheriv(ALGORITHM, await this.#readKey(), bytes.subarray(0, IV_BYTES));
    decipher.setAuthTag(bytes.subarray(IV_BYTES, IV_BYTES + TAG_BYTES));
    // `final` throws if the row was altered or sealed with another key.
    return decipher.update(bytes.subarray(IV_BYTES + TAG_BYTES), undefined, 'utf8') + decipher.final('utf8');
  }

  forget(ref: string) {
    this.gateway.store.write('secrets', ref);
  }

  #readKey(): Promise<Uint8Array> {
    this.#key ??= this.gateway.files.read('key').then(async (kept) => {
      const key = kept ?? randomBytes(32);
      // Stored before use, so that no secret is sealed with a key that a restart would lose.
      if (!kept) await this.gateway.files.write('key', key);
      return key;
    });
    return this.#key;
  }
}
