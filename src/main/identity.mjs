/**
 * Returns the application's identity for the operating system. A development build has its own name, data, link scheme
 * and menu entry, so that it runs beside the released application.
 *
 * @param {boolean} isRelease
 * @param {NodeJS.Platform} [platform]
 */
export function identityOf(isRelease, platform = process.platform) {
  const appName = isRelease ? 'Vorn' : 'Vorn Dev';
  const plainName = isRelease ? 'vorn' : 'vorn-dev';
  return {
    appName,
    /** On Linux, this is also the name of the package, the menu entry and the icon. */
    executableName: platform === 'linux' ? plainName : appName,
    bundleId: isRelease ? 'app.vorn.desktop' : 'app.vorn.desktop.dev',
    protocolScheme: plainName,
    userDataName: appName,
  };
}
