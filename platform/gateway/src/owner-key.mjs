import { createHmac } from 'node:crypto';
import { userInfo } from 'node:os';
import { join } from 'node:path';

/**
 * Where the gateway on this port keeps its key, for programs of the same account. It is a whole header, as
 * `curl -H @FILE` sends it.
 *
 * @param {number | string} port
 */
export const keyFile = (port) => join(userInfo().homedir, '.vorn', `gateway-${port}`);

/** How a supervised gateway ends when its port is taken: whoever started it finds out by whom. */
export const PORT_TAKEN = 98;

/**
 * Shows who has read the key, without telling it.
 *
 * @param {string} key
 * @param {string} text
 */
export const prove = (key, text) => createHmac('sha256', key).update(text).digest('base64url');
