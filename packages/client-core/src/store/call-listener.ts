/** Logs the error of a listener that throws, so that the other listeners are called and the caller can go on. */
export function callListener<Payload>(listener: (payload: Payload) => void, payload: Payload) {
  try {
    listener(payload);
  } catch (error) {
    console.error('[store] a listener failed:', error);
  }
}
