/**
 * Returns the origin of a frame in which a page draws what anybody may have made. Each name is a site of its own, so the
 * browser gives each frame a process of its own.
 */
export function drawingFrameOrigin({ protocol, port }: Pick<URL, 'protocol' | 'port'>, name: string): string {
  // Development servers answer under "localhost" only.
  return protocol === 'https:' ? `https://drawing-${name}.invalid` : `${protocol}//drawing-${name}.localhost:${port}`;
}
