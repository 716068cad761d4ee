import { createBroker, createClient, type InterfaceDescriptor, type MessageBus } from 'dbus-native';
import { type Bus, connectBus } from './bus';
import type { DesktopContext } from './context';

/** Starts a message bus for tests inside this process. The test plays the desktop's programs. */
export async function startTestBus() {
  const broker = createBroker();
  const address = await new Promise<string>((resolve) => broker.listen((_error, address) => resolve(address)));
  const programs: MessageBus[] = [];
  let bus: Promise<Bus> | null = null;

  const missing: string[] = [];
  const context: DesktopContext = {
    name: 'Vorn',
    id: 'vorn',
    command: () => ['/opt/vorn'],
    sessionBus() {
      bus ??= connectBus(address);
      return bus;
    },
    missing: (facility) => void missing.push(facility),
    close() {},
  };

  return {
    address,
    context,
    /** A mock that gets the features that were found missing. */
    missing,
    /** Starts a program that offers these objects, by path. It also takes `name`, unless that is null. */
    async startProgram(name: string | null, objects: Record<string, [InterfaceDescriptor, object]> = {}) {
      const program = createClient({ busAddress: address, plainValues: true });
      programs.push(program);
      for (const [path, [description, object]] of Object.entries(objects)) {
        program.exportInterface(object, path, description);
      }
      if (name) await program.requestName(name, 0);
      return program;
    },
    async close() {
      (await bus)?.close();
      await Promise.all(programs.map((program) => program.close()));
      await new Promise<void>((resolve) => broker.close(resolve));
    },
  };
}
