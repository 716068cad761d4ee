// @ts-check
/// <reference lib="esnext.typedarrays" />
/**
 * The page's end of the bridge. It sends texts by `post`, and the main process calls `receive`. Byte arrays are sent
 * separately. In the message, an object with the key `bytesKey` marks the place of each; the key is random, so no data
 * contains it.
 *
 * @param {(text: string) => void} post
 * @param {string} bytesKey
 */
// biome-ignore lint/correctness/noUnusedVariables: called by the script that this file becomes a part of
function createPort(post, bytesKey) {
  // Longer texts are sent as bytes, since the browser copies and escapes a text several times.
  const LONG_TEXT = 128 * 1024;
  const PIECE_BYTES = 64 * 1024;

  /** @typedef {{ resolve(value: unknown): void, reject(error: Error): void }} Waiting */
  /** @type {Map<number, Waiting>} */
  const waiting = new Map();
  /** @type {Map<string, Set<{ hear(payload: unknown): void }>>} */
  const listeners = new Map();
  /** @type {Map<number, Uint8Array>} */
  const arrived = new Map();
  /** @type {Map<number, unknown>} */
  const files = new Map();
  let lastId = 0;

  /** @param {import('../chromium/messages').PageMessage} message */
  function tell(message) {
    const text = JSON.stringify(message, (_key, value) => {
      const bytes = value instanceof ArrayBuffer ? new Uint8Array(value) : value;
      if (!(bytes instanceof Uint8Array)) return value;
      const id = ++lastId;
      for (let start = 0; start < bytes.length; start += PIECE_BYTES) {
        tell({ type: 'piece', id, data: bytes.subarray(start, start + PIECE_BYTES).toBase64() });
      }
      return { [bytesKey]: id };
    });
    if (text.length <= LONG_TEXT) post(text);
    else tell({ type: 'long', text: new TextEncoder().encode(text) });
  }

  /**
   * @param {string} _key
   * @param {Record<string, number> | null} value
   */
  function withBytes(_key, value) {
    const id = value?.[bytesKey];
    if (id === undefined) return value;
    const bytes = arrived.get(id);
    arrived.delete(id);
    return bytes;
  }

  /** @param {string} text */
  function receive(text) {
    /** @type {import('../chromium/messages').MainMessage} */
    const message = JSON.parse(text, text.includes(bytesKey) ? withBytes : undefined);
    if (message.type === 'long') {
      receive(new TextDecoder().decode(message.text));
      return;
    }
    if (message.type === 'event') {
      raise(message.channel, message.payload);
      return;
    }
    const request = waiting.get(message.id);
    waiting.delete(message.id);
    if (message.type === 'answer') request?.resolve(message.value);
    else request?.reject(new Error(message.error));
  }

  /**
   * @param {string} channel
   * @param {unknown} [payload]
   */
  function raise(channel, payload) {
    for (const listener of [...(listeners.get(channel) ?? [])]) {
      try {
        listener.hear(payload);
      } catch (error) {
        reportError(error);
      }
    }
  }

  /** @type {import('../shell').BridgePort} */
  const port = {
    request(channel, ...args) {
      return new Promise((resolve, reject) => {
        const id = ++lastId;
        waiting.set(id, { resolve, reject });
        tell({ type: 'request', id, channel, args });
      });
    },
    send(channel, ...args) {
      tell({ type: 'one-way', channel, args });
    },
    on(channel, hear) {
      const listener = { hear };
      const set = listeners.get(channel) ?? new Set();
      listeners.set(channel, set.add(listener));
      return () => {
        set.delete(listener);
      };
    },
    async pathForFile(file) {
      if (!(file instanceof File)) return '';
      const id = ++lastId;
      files.set(id, file);
      const path = await port.request('shell:path', id);
      files.delete(id);
      return /** @type {string} */ (path);
    },
    hasTitleBar: true, // Chromium's windows always have one
  };

  return { port, raise, receiver: { receive, arrived, files } };
}
