import type { Gateway } from '../frame/gateway';
import { people } from './people';

export function serveSession({ http }: Gateway) {
  http.on('GET /api/session', (_, { userId }) => ({
    user: people.find(({ id }) => id === userId),
    client: { min_version: null },
    flags: {},
  }));
}
