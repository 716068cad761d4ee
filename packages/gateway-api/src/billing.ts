import type { HttpPort } from './http-port';
import { z } from './z';

export const BillingPortalSchema = z.object({ url: z.string() });

/** The address of the page on which the user manages plan and payment. */
async function portal(http: HttpPort): Promise<string> {
  return BillingPortalSchema.parse(await http.json('POST', '/api/billing/portal')).url;
}

export const billing = Object.freeze({ portal });
