/** Reads an object that names its own type, as all that travels on lines and sockets does; null for anything else. */
export function parseMessage<Known extends { type: string }>(text: string): Known | null {
  try {
    const message = JSON.parse(text);
    return typeof message?.type === 'string' ? message : null;
  } catch {
    return null;
  }
}
