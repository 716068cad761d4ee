import type { HttpPort } from './http-port';
import { nullableString } from './wire';
import { z } from './z';

/** Feature flags by name. */
export const FlagsSchema = z.record(z.string(), z.boolean());

/** The signed-in user, and what the gateway asks of this client. */
export const SessionSchema = z
  .object({
    user: z
      .object({
        id: nullableString,
        name: nullableString,
        email: nullableString,
        avatar_url: nullableString,
        plan: nullableString,
        is_internal: z.boolean().nullish(),
        has_billing_account: z.boolean().nullish(),
      })
      .transform((wire) => ({
        id: wire.id,
        name: wire.name ?? wire.email ?? wire.id,
        email: wire.email,
        avatarUrl: wire.avatar_url,
        plan: wire.plan,
        isInternal: wire.is_internal ?? false,
        hasBillingAccount: wire.has_billing_account ?? false,
      })),
    client: z.object({ min_version: nullableString }).transform((wire) => ({ minVersion: wire.min_version })),
    flags: FlagsSchema.nullish(),
    flag_labels: z.record(z.string(), z.string()).nullish(),
  })
  .transform((wire) => ({
    user: wire.user,
    client: wire.client,
    /** A flag that is missing is off. */
    flags: wire.flags ?? {},
    /** Labels by flag. A flag without a label is shown by its name. */
    flagLabels: wire.flag_labels ?? {},
  }));
export type Session = z.infer<typeof SessionSchema>;

/** What a request for the session shows about a stored token. Only "invalid" is a reason to discard it. */
export type SessionProbe = { state: 'ok'; session: Session } | { state: 'invalid' } | { state: 'unreachable' };

export function classifyProbeStatus(status: number): 'valid' | 'invalid' | 'unreachable' {
  if (status >= 200 && status <= 299) return 'valid';
  return status === 401 || status === 403 ? 'invalid' : 'unreachable';
}

async function get(http: Pick<HttpPort, 'json'>): Promise<Session> {
  return SessionSchema.parse(await http.json('GET', '/api/session'));
}

/** Turns a feature on or off for this user, and returns all flags. */
async function setFlagOverride(http: HttpPort, name: string, value: boolean): Promise<Record<string, boolean>> {
  return FlagsSchema.parse(await http.json('PATCH', '/api/session/flags', { name, value }, { idempotent: true }));
}

export const sessionInfo = Object.freeze({ get, setFlagOverride });
