/*
 * Tells a client who is signed in, on which plan, and which features are on, and lets the user
 * switch features. Defaults live in `features`, while each account stores its own choices, and
 * `flagsOf` merges the two for both routes.
 */
import { isFlag, isText } from '../server/fields';
import type { Gateway } from '../server/gateway';
import { GatewayError } from '../server/gateway-error';
import type { Accounts } from './accounts';
import { people } from './people';

/** The features that can be switched on and off. */
const features = [
  { name: 'cross_user_asks', label: 'Questions from other people’s agents', on: true },
  { name: 'debug_info', label: 'Ids, times and costs beside messages', on: false },
  { name: 'goals', label: 'Goals', on: true },
  { name: 'response_feedback', label: 'Feedback on answers', on: true },
];

export function serveSession({ http }: Gateway, accounts: Accounts) {
  // The account's flags come last and win: `debug_info` is false by default, but true for a user
  // who stored true.
  const flagsOf = (userId: string) => ({
    ...Object.fromEntries(features.map(({ name, on }) => [name, on])),
    ...accounts.get(userId).flags,
  });

  http.on('GET /api/session', (_, { userId }) => {
    return {
      user: {
        ...people.find(({ id }) => id === userId),
        avatar_url: null,
        plan: accounts.get(userId).plan,
        has_billing_account: true, // without one, users could not leave the free plan
      },
      client: { min_version: null },
      flags: flagsOf(userId),
      flag_labels: Object.fromEntries(features.map(({ name, label }) => [name, label])),
    };
  });

  http.on('PATCH /api/session/flags name value', ({ body }, { userId }) => {
    const name = body.need('name', isText);
    // Unknown names are refused before anything is stored.
    if (!features.some((feature) => feature.name === name)) {
      throw new GatewayError(404, 'FLAG_NOT_FOUND', `There is no feature "${name}".`);
    }
    const { flags } = accounts.get(userId);
    // Spreading the old flags keeps the user's other choices.
    accounts.change(userId, { flags: { ...flags, [name]: body.need('value', isFlag) } });
    return flagsOf(userId);
  });
}
