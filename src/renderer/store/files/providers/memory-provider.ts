/*
 * Fetches a note through the running session and turns the answer into an outcome. The session is
 * looked up at each read, so a read without one fails as unreachable. Notes carry no token, so a
 * read never answers "unchanged".
 */
import { statusOf } from '@vorn/gateway-api/http-error';
import { memoryNotes } from '@vorn/gateway-api/memory-notes';
import { logHttpError } from '../../gateway/log-http-error';
import { currentRuntime } from '../../session/running-session';
import type { MemoryRef } from '../resource-ref';
import type { ResourceProvider } from './provider';

/** Reads the agent's notes. */
export const memoryProvider: ResourceProvider<MemoryRef> = {
  async read({ path }) {
    const http = currentRuntime()?.http;
    if (!http) return { kind: 'failure', reason: 'unreachable' };
    try {
      const note = await memoryNotes.fetchMemoryNote(http, path);
      const { content, description, tags, cues, createdAt, updatedAt } = note;
      if (content === null) return { kind: 'failure', reason: 'error' };
      return { kind: 'note', content, description, tags, cues, createdAt, updatedAt };
    } catch (error) {
      const status = statusOf(error);
      // This comes before the log, so a note that doesn't exist leaves no entry there.
      if (status === 404) return { kind: 'unavailable', reason: 'not-found' };
      logHttpError('fetchMemoryNote', error);
      // A 403 gives "error"; a 503, or an error without a status, gives "unreachable".
      return { kind: 'failure', reason: status !== null && status < 500 ? 'error' : 'unreachable' };
    }
  },
  list: async () => ({ kind: 'unavailable', reason: 'not-a-directory' }),
};
