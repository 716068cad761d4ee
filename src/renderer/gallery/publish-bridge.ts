import { createBridgeStandIn } from './bridge-stand-in';

// A script of its own: modules of the page read the bridge when they load.
Object.assign(globalThis, {
  desktopBridge: createBridgeStandIn({
    openExternal: async (url) => {
      open(url, '_blank', 'noopener');
    },
  }),
});
