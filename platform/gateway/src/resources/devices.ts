import { isList, isText } from '../server/fields';
import type { Gateway } from '../server/gateway';
import { GatewayError } from '../server/gateway-error';
import { Records } from '../server/records';
import type { Caller } from '../server/sign-ins';
import type { Socket } from '../server/socket';
import { deviceOffline, type OperationOptions, type OperationRequest, Toolbox } from './toolbox';

export interface Device {
  device_id: string;
  slug: string;
  hostname: string | null;
  os: string | null;
  toolbox_kind: 'user' | 'headless' | 'worker' | null;
  form_factor: 'laptop' | 'desktop' | null;
  friendly_name: string | null;
  default_workdir: string | null;
  tool_approval_policy: 'always_approve' | 'always_ask';
  is_worker: boolean;
  is_online: boolean;
  last_seen_at: string | null;
  updated_at: string;
}

export const newDevice = {
  toolbox_kind: 'user',
  form_factor: null,
  friendly_name: null,
  default_workdir: null,
  tool_approval_policy: 'always_approve',
  is_worker: false,
  is_online: false,
  last_seen_at: null,
} as const;

/** Faults of a device for tests and development. */
interface Trouble {
  /** Whether its toolbox can't be reached. */
  offline: boolean;
  /** Delays every operation. */
  delayMs: number;
  /** Matches operations that its toolbox doesn't know, in a form like "fs.read:3". */
  lacks: RegExp | null;
  /** Whether its toolbox finds no git program. */
  withoutGit: boolean;
}

const NO_TROUBLE: Trouble = { offline: false, delayMs: 0, lacks: null, withoutGit: false };

/** The devices of each user. A device is added when its toolbox connects for the first time. */
export class Devices {
  readonly records: Records<Device>;
  /** The connected toolboxes of each device. After a restart there can be two for a while; the latest one is used. */
  readonly #toolboxes = new Map<string, Toolbox[]>();
  readonly #troubles = new Map<string, Trouble>();

  constructor(private readonly gateway: Gateway) {
    this.records = new Records<Device>(gateway, {
      name: 'devices',
      id: (device) => device.device_id,
      missing: ['DEVICE_NOT_FOUND', 'This device does not exist any more.'],
      updated: (device) => ({ type: 'device.updated', device }),
      removed: ({ device_id }) => ({ type: 'device.removed', device_id }),
    });
    // After a crash of the gateway, devices are still marked as online.
    for (const userId of this.records.owners()) {
      for (const device of this.records.list(userId)) {
        if (device.is_online) this.records.put(userId, { ...device, is_online: false });
      }
    }
  }

  async run(device: Caller, request: OperationRequest, options: OperationOptions) {
    const { default_workdir } = this.records.get(device.userId, device.deviceId);
    const { delayMs } = this.#troubleOf(device);
    if (delayMs > 0) await this.gateway.clock.wait(delayMs, options.signal);
    const { offline, lacks, withoutGit } = this.#troubleOf(device);
    const toolbox = this.#toolboxesOf(device).at(-1);
    if (!toolbox || offline) throw deviceOffline();
    const name = `${request.operation}:${request.version}`;
    if (!toolbox.operations.includes(name) || lacks?.test(name)) {
      throw new GatewayError(501, 'OPERATION_UNSUPPORTED', `This device does not know ${name}.`);
    }
    if (withoutGit && name.startsWith('git.')) return { variant: 'git_unavailable' };
    return toolbox.run(request, { ...options, workdir: options.workdir ?? default_workdir ?? '~' });
  }

  /** Registers a toolbox once it has introduced itself on the socket. */
  welcome(socket: Socket, device: Caller) {
    const { userId, deviceId } = device;
    socket.onMessage((type, message) => {
      if (type !== 'hello') return;
      const known = this.records.find(userId, deviceId);
      const hostname = message.need('name', isText);
      const toolbox = new Toolbox(socket, message.need('operations', isList));
      this.#setToolboxes(device, [...this.#toolboxesOf(device), toolbox]);
      this.records.put(userId, {
        ...newDevice,
        slug: known?.slug ?? this.#newSlug(userId, hostname),
        ...known,
        device_id: deviceId,
        hostname: known?.is_worker ? known.hostname : hostname,
        os: message.need('platform', isText),
        ...this.#presenceOf(device),
      });
      socket.send({ type: 'registered', device_id: deviceId });

      socket.onClose(() => {
        const others = this.#toolboxesOf(device).filter((other) => other !== toolbox);
        this.#setToolboxes(device, others);
        if (this.records.find(userId, deviceId)) this.records.change(userId, deviceId, this.#presenceOf(device));
      });
    });
  }

  /** Returns the user's cloud worker, and adds it if there is none. */
  lendWorker(userId: string): Device {
    const machine = { hostname: 'worker', os: 'linux', toolbox_kind: 'worker', is_worker: true } as const;
    return (
      this.records.list(userId).find((device) => device.is_worker) ??
      this.records.put(userId, {
        ...newDevice,
        ...machine,
        device_id: this.gateway.newId(),
        slug: this.#newSlug(userId, machine.hostname),
      })
    );
  }

  /** Gives a device these faults from now on. Null removes them. */
  suffer(device: Caller, trouble: Trouble | null) {
    const hadTrouble = this.#troubles.delete(keyOf(device));
    if (trouble) this.#troubles.set(keyOf(device), trouble);
    else if (!hadTrouble) return;
    if (trouble?.offline) for (const toolbox of this.#toolboxesOf(device)) toolbox.abandon();
    this.records.change(device.userId, device.deviceId, this.#presenceOf(device));
  }

  /** Returns an unused slug. Texts and commands name a device by it, so it never changes. */
  #newSlug(userId: string, hostname: string): string {
    const taken = this.records.list(userId).map(({ slug }) => slug);
    const name = hostname.toLowerCase().replace(/[^a-z0-9]+/g, '-');
    let slug = name;
    for (let count = 2; taken.includes(slug); count++) slug = `${name}-${count}`;
    return slug;
  }

  #presenceOf(device: Caller) {
    const is_online = this.#toolboxesOf(device).length > 0 && !this.#troubleOf(device).offline;
    return { is_online, last_seen_at: this.gateway.clock.timestamp() };
  }

  #troubleOf(device: Caller): Trouble {
    return this.#troubles.get(keyOf(device)) ?? NO_TROUBLE;
  }

  #toolboxesOf(device: Caller): Toolbox[] {
    return this.#toolboxes.get(keyOf(device)) ?? [];
  }

  #setToolboxes(device: Caller, connected: Toolbox[]) {
    this.#toolboxes.set(keyOf(device), connected);
  }
}

/** Several people may use one machine, each with their own toolbox. */
const keyOf = ({ userId, deviceId }: Caller) => `${userId}/${deviceId}`;
