import { bridgeMembers, type DesktopBridge } from '@vorn/shared/bridge';

/** What the desktop shell hands to this script. */
interface BridgePort {
  request(channel: string, ...args: unknown[]): Promise<unknown>;
  send(channel: string, ...args: unknown[]): void;
  on(channel: string, listener: (payload: unknown) => void): () => void;
  pathForFile(file: Blob): Promise<string>;
  hasTitleBar: boolean;
}

/** Publishes `desktopBridge`. The main process calls this in every page before the page's own code. */
export default function publishBridge(port: BridgePort, own: Pick<DesktopBridge, 'platform' | 'hasToolboxModule'>) {
  const memberFor = {
    request: (channel: string) => port.request.bind(port, channel),
    'one-way': (channel: string) => port.send.bind(port, channel),
    event: (channel: string) => port.on.bind(port, channel),
  };
  const members = Object.entries(bridgeMembers).map(([name, { kind, channel }]) => [name, memberFor[kind](channel)]);
  const bridge = Object.freeze({
    ...Object.fromEntries(members),
    getPathForFile: port.pathForFile,
    ...own,
    hasTitleBar: port.hasTitleBar,
  }) as DesktopBridge;
  Object.defineProperty(globalThis, 'desktopBridge', { value: bridge, enumerable: true });
}
