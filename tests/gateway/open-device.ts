/*
 * Sets up a gateway, a folder and a toolbox linked to that gateway, and then points the client's
 * device operations at one of two routes. A read either runs through the invoker in this process,
 * or goes as a REST call to the gateway, which can reach the same folder over the link. Tests can
 * thus run the same reads both ways.
 */
import { openGateway } from '@vorn/gateway/test-client';
import { systemClock } from '@vorn/gateway-api/clock';
import { createFetchPlatform, RestClient } from '@vorn/gateway-api/rest-client';
import { ToolboxInvoker, type ToolboxNativeModule } from '@vorn/main/toolbox/invoker';
import { runOperation } from '@vorn/toolbox/engine';
import { makeFolder } from '@vorn/toolbox/fixtures';
import { GatewayLink } from '@vorn/toolbox/gateway-link';
import { installDeviceOpsPlatform } from '@vorn/toolbox-protocol/device-ops-platform';
import { onTestFinished } from 'vitest';
import { signIn } from './sign-in';

/** Runs operations in this process, which the real module runs in its worker. */
const toolboxModule: ToolboxNativeModule = {
  initLogging() {},
  Invocation: class {
    readonly #controller = new AbortController();
    /**
     * Request and result cross as JSON text, so only what survives JSON gets through.
     */
    async run(requestLine: string) {
      const context = { signal: this.#controller.signal, output() {}, gatewayUrl: null };
      return JSON.stringify(await runOperation(JSON.parse(requestLine), context));
    }
    cancel() {
      this.#controller.abort();
    }
  },
};

/**
 * Opens a device with a folder, and connects the client to it. The client's reads go to this machine's toolbox or
 * through the gateway.
 */
export async function openDevice(reads: 'this machine' | 'the gateway', files: Record<string, string | Buffer> = {}) {
  const [url, workdir] = [await openGateway(), await makeFolder(files)];
  const { client, config } = await signIn(url);
  const { deviceId } = client;
  // Waits until the gateway has registered the device, so that no operation is sent before the
  // link can take it.
  await new Promise<void>((resolve) => {
    const link = new GatewayLink({
      firstRetryMs: 1000,
      silenceMs: 30_000,
      answerMs: 10_000,
      report: ({ type }) => type === 'state.registered' && resolve(),
      log() {},
    });
    link.configure(`${url.replace('http', 'ws')}/ws/tools`, client.token);
    // Registered before the wait is over, so the link is closed even if registration never comes.
    onTestFinished(() => link.close());
  });
  await client.call('PATCH', `/api/devices/${deviceId}`, { default_workdir: workdir });

  const rest = new RestClient(createFetchPlatform(config));
  const invoker = new ToolboxInvoker({ clock: systemClock, loadModule: async () => toolboxModule, onLog() {} });
  installDeviceOpsPlatform({
    json: (...call) => rest.json(...call),
    rest: config,
    localInvoke: {
      // With a null device id no device counts as local, which leaves the gateway as the way.
      route: () => ({ deviceId: reads === 'this machine' ? deviceId : null, workdir }),
      invoke: (request) => invoker.invoke(request),
    },
  });
  return { url, deviceId, workdir };
}
