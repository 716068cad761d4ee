import { createBridgeStandIn } from './bridge-stand-in';

// This is a separate script, since modules of the page read the bridge when they load. Tests in the browser begin with
// it, too.
Object.assign(globalThis, {
  desktopBridge: createBridgeStandIn({
    openExternal: async (url) => {
      open(url, '_blank', 'noopener');
    },
  }),
});
