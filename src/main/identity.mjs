/**
 * Who the application is to the operating system. A development build has its own name, data, links and place among the
 * installed programs, so that it runs beside the application that its developer works with.
 *
 * @param {boolean} isRelease
 * @param {NodeJS.Platform} [platform]
 */
export function identityOf(isRelease, platform = process.platform) {
  const productName = isRelease ? 'Vorn' : 'Vorn Dev';
  const plainName = isRelease ? 'vorn' : 'vorn-dev';
  return {
    productName,
    /** On Linux also the name of the package, the menu entry and the icon. */
    executableName: platform === 'linux' ? plainName : productName,
    bundleId: isRelease ? 'app.vorn.desktop' : 'app.vorn.desktop.dev',
    protocolScheme: plainName,
    userDataName: productName,
  };
}
