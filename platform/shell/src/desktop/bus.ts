import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { InterfaceDescriptor, MessageBus } from 'dbus-native';

/** Allows for the time in which the bus starts the called service. */
const CALL_TIMEOUT_MS = 10_000;

/** An interface of an object that a program offers on the bus. */
export interface BusObject {
  service: string;
  path: string;
  interface: string;
}

export interface SignalSource {
  service: string;
  interface: string;
  member: string;
  /** If given, only signals count whose first value is this text. */
  about?: string;
}

/** A connection to a message bus. Dictionaries and variants become plain objects and values. */
export interface Bus {
  /** Calls a method and returns the values of its reply. With a `timeoutMs` of 0, it waits without a limit. */
  call<T extends unknown[] = []>(
    object: BusObject,
    member: string,
    signature?: string,
    values?: unknown[],
    timeoutMs?: number,
  ): Promise<T>;
  onSignal<T extends unknown[]>(source: SignalSource, listener: (path: string, ...values: T) => void): Promise<void>;
  /** Calls the listener when another program takes over this name; "" stands for none. */
  onOwnerChange(service: string, listener: (owner: string) => void): Promise<void>;
  requestName(name: string): Promise<void>;
  /** Offers an object on the bus, with the members that the description names. */
  serve(path: string, description: InterfaceDescriptor, object: Record<string, unknown>): void;
  emit(path: string, interfaceName: string, member: string, signature?: string, values?: unknown[]): void;
  onClose(listener: () => void): void;
  close(): void;
}

/** The bus's number for messages without an answer. */
const SIGNAL = 4;

const BUS: BusObject = {
  service: 'org.freedesktop.DBus',
  path: '/org/freedesktop/DBus',
  interface: 'org.freedesktop.DBus',
};

/** Returns null if this session has no message bus. */
export function sessionBusAddress(): string | null {
  if (process.env.DBUS_SESSION_BUS_ADDRESS) return process.env.DBUS_SESSION_BUS_ADDRESS;
  const socket = join(process.env.XDG_RUNTIME_DIR || '/nowhere', 'bus');
  return existsSync(socket) ? `unix:path=${socket}` : null;
}

export function systemBusAddress(): string {
  return process.env.DBUS_SYSTEM_BUS_ADDRESS || 'unix:path=/run/dbus/system_bus_socket';
}

/** Removes zero bytes, which texts on the bus can't contain. */
export function busText(text: string): string {
  return text.replaceAll('\0', '');
}

/** Rejects if no bus answers at the address. */
export async function connectBus(busAddress: string): Promise<Bus> {
  // Loaded only when a bus is needed, since that takes some 50 ms.
  const { createClient } = await import('dbus-native');
  const client = createClient({ busAddress, plainValues: true });
  const bus = createBus(client);
  const failure = new Promise<never>((_, reject) => client.connection.on('error', reject));
  try {
    await Promise.race([bus.call(BUS, 'GetId'), failure]);
  } catch (error) {
    bus.close();
    throw error;
  }
  return bus;
}

function createBus(client: MessageBus): Bus {
  const signalListeners: { source: SignalSource; listener: (path: string, ...values: unknown[]) => void }[] = [];
  let open = true;
  client.connection.on('close', () => {
    open = false;
  });
  client.connection.on('message', ({ interface: interfaceName, member, path, body = [], type }) => {
    if (type !== SIGNAL) return;
    for (const { source, listener } of signalListeners) {
      if (source.interface !== interfaceName || source.member !== member) continue;
      if (source.about !== undefined && source.about !== body[0]) continue;
      // Called a little later than the code that awaits an earlier reply, which the listener may need.
      setImmediate(listener, path ?? '', ...body);
    }
  });

  const bus: Bus = {
    call(object, member, signature, values, timeout = CALL_TIMEOUT_MS) {
      const { service: destination, path, interface: interfaceName } = object;
      const message = { destination, path, interface: interfaceName, member, signature, body: values };
      return new Promise((resolve, reject) => {
        client.invoke(message, { timeout }, (error, ...reply) => (error ? reject(error) : resolve(reply as never)));
      });
    },
    async onSignal(source, listener) {
      const { service, interface: interfaceName, member, about } = source;
      signalListeners.push({ source, listener: listener as (path: string, ...values: unknown[]) => void });
      const rule = `type='signal',sender='${service}',interface='${interfaceName}',member='${member}'`;
      await client.addMatch(about === undefined ? rule : `${rule},arg0='${about}'`);
    },
    onOwnerChange(service, listener) {
      const source = { service: BUS.service, interface: BUS.interface, member: 'NameOwnerChanged', about: service };
      return bus.onSignal<[string, string, string]>(source, (_path, _service, _previous, owner) => listener(owner));
    },
    async requestName(name) {
      await client.requestName(name, 0);
    },
    serve(path, description, object) {
      client.exportInterface(object, path, description);
    },
    emit(path, interfaceName, member, signature, values) {
      if (open) client.sendSignal(path, interfaceName, member, signature, values);
    },
    onClose(listener) {
      client.connection.on('close', listener);
    },
    close() {
      client.connection.end();
    },
  };
  return bus;
}
