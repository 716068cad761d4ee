/** Reads a JSON object with a `type`, as in all messages on lines and sockets. Returns null for anything else. */
export function parseMessage<Known extends { type: string }>(text: string): Known | null {
  try {
    const message = JSON.parse(text);
    return typeof message?.type === 'string' ? message : null;
  } catch {
    return null;
  }
}
