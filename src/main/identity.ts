/** Who the application is to the operating system. */
export const APP_IDENTITY = {
  appName: 'Vorn',
  executableName: 'Vorn',
  bundleId: 'app.vorn.desktop',
  protocolScheme: 'vorn',
  userDataName: 'Vorn',
} as const;

export const PROTOCOL_SCHEME = APP_IDENTITY.protocolScheme;
