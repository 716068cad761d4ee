/** What a listener fails at is its own affair: others have yet to hear, and whoever tells them has more to do. */
export function callListener<Payload>(listener: (payload: Payload) => void, payload: Payload) {
  try {
    listener(payload);
  } catch (error) {
    console.error('[store] a listener failed:', error);
  }
}
