import { VThreadSchema } from '@vorn/gateway-api/thread';

export const idOf = (number: number) => `00000000-0000-4000-8000-${String(number).padStart(12, '0')}`;
export const timeOf = (second: number) => new Date(Date.UTC(2026, 0, 1) + second * 1000).toISOString();

/** For tests: a thread as the gateway sends it. `second` is when it was last written, long after its agent has ended. */
export function wireThread(number: number, second: number, fields: object = {}) {
  const end = { status: 'completed', completed_at: timeOf(0) };
  return { id: idOf(number), prompt: '', ...end, updated_at: timeOf(second), ...fields };
}

export const testThread = (...args: Parameters<typeof wireThread>) => VThreadSchema.parse(wireThread(...args));
