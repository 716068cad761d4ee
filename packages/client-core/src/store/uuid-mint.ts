export type UuidMint = () => string;

/** Returns the host's own source of ids, or else the platform's. */
export function resolveUuidMint(ports: { randomUUID?: UuidMint }): UuidMint {
  if (ports.randomUUID) return ports.randomUUID;
  // Pages outside a secure context have no `crypto.randomUUID`.
  if (typeof globalThis.crypto?.randomUUID === 'function') return () => crypto.randomUUID();
  throw new Error('createVornStore: runtime has no crypto.randomUUID — supply ports.randomUUID');
}
