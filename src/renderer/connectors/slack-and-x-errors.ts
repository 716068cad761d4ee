import { asNumber, asRecord, asText } from '../references/outside-record';

export interface ServiceError {
  code: string;
  /** The service's own words. Empty when it gave none. */
  message: string;
  /** Our words for such an error. */
  sentence: string;
}

/**
 * Returns a function that reads the error in a service's answer; it returns null for anything else. `sentences` has the
 * words for codes that only this service has, or that mean something else there.
 */
export function errorReader(service: string, sentences: Readonly<Record<string, string>>) {
  const known = new Map([
    ['CONNECT_REQUIRED', `${service} isn't connected — connect it in Integrations to use this.`],
    ['AUTH', `Your ${service} connection expired or was revoked — reconnect ${service} in Integrations.`],
    ['RATE_LIMITED', `Rate limited by ${service} — try again shortly.`],
    ['FORBIDDEN', `${service} refused this request (missing permission or scope).`],
    ['BAD_REQUEST', `${service} rejected this request as malformed.`],
    ['UNKNOWN', `${service} request failed.`],
    ...Object.entries(sentences),
  ]);
  return (record: unknown): ServiceError | null => {
    const error = asRecord(record);
    const code = asText(error?.code) ?? '';
    const sentence = known.get(code);
    if (!sentence) return null;
    const seconds = code === 'RATE_LIMITED' && asNumber(error?.retry_after_seconds);
    return {
      code,
      message: asText(error?.message) ?? '',
      sentence: seconds ? sentence.replace('shortly', `in ${seconds}s`) : sentence,
    };
  };
}
