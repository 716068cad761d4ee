/** Opens an address outside the application, in the user's browser. */
export function openUrl(url: string) {
  desktopBridge.openExternal(url).catch((error) => console.error(`[open-url] ${url} was not opened:`, error));
}
