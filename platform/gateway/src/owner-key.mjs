import { createHmac } from 'node:crypto';
import { userInfo } from 'node:os';
import { join } from 'node:path';

/**
 * Returns the path of the key for the gateway on this port. Programs of the same account can read it. The file holds a
 * whole header, as `curl -H @FILE` sends it.
 *
 * @param {number | string} port
 */
export const keyFile = (port) => join(userInfo().homedir, '.vorn', `gateway-${port}`);

/** The exit code of a supervised gateway whose port is taken. The program that started it then finds out by whom. */
export const PORT_TAKEN = 98;

/**
 * Returns a proof for a text that only somebody with the key can make. It doesn't reveal the key.
 *
 * @param {string} key
 * @param {string} text
 */
export const prove = (key, text) => createHmac('sha256', key).update(text).digest('base64url');
