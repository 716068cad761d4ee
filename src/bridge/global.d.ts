/** Published before the page's own code runs. */
declare var desktopBridge: import('@vorn/shared/bridge').DesktopBridge;
