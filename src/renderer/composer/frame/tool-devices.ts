import type { ChatMessage, MessageMap } from '@vorn/client-core/feed/chat-message';
import { areRowsAlike } from '@vorn/client-core/feed/message-rows';

export interface ToolDevices {
  /** When the agent first used each device, by its place in the thread's log. */
  joinSeqs: ReadonlyMap<string, number>;
  /** Where the latest calls that need a device went. */
  latest: ReadonlySet<string>;
}

const NONE: ToolDevices = { joinSeqs: new Map(), latest: new Set() };

/** Rows that are only streamed so far are the newest. */
const placeOf = ({ seq }: ChatMessage) => seq ?? Number.MAX_SAFE_INTEGER;

/** The devices that a step's tool calls went to. */
export function messageDeviceIds({ kind }: ChatMessage): string[] {
  if (kind.type !== 'tool') return [];
  return kind.toolCalls.flatMap(({ target }) => {
    if (target?.type === 'single') return target.device_id;
    return target?.type === 'transfer' ? [target.source_device_id, target.destination_device_id] : [];
  });
}

export function toolDevicesIn(messages: MessageMap | undefined): ToolDevices {
  const joinSeqs = new Map<string, number>();
  let latest: { place: number; deviceIds: string[] } | null = null;
  for (const message of messages?.values() ?? []) {
    const deviceIds = messageDeviceIds(message);
    if (deviceIds.length === 0) continue;
    const place = placeOf(message);
    for (const id of deviceIds) joinSeqs.set(id, Math.min(place, joinSeqs.get(id) ?? place));
    if (!latest || place > latest.place) latest = { place, deviceIds };
  }
  return latest ? { joinSeqs, latest: new Set(latest.deviceIds) } : NONE;
}

/** Makes a selector for a growing transcript, which returns the same record until a call goes to another device. */
export function createToolDevicesSelector(): (messages: MessageMap | undefined) => ToolDevices {
  let known: MessageMap | undefined;
  let devices = NONE;
  return (messages) => {
    if (messages !== known && !areRowsAlike(known, messages, haveSameDevices)) devices = toolDevicesIn(messages);
    known = messages;
    return devices;
  };
}

function haveSameDevices(earlier: ChatMessage, later: ChatMessage) {
  if (earlier.kind.type !== 'tool' && later.kind.type !== 'tool') return true;
  const before = messageDeviceIds(earlier);
  const after = messageDeviceIds(later);
  return (
    earlier.seq === later.seq && before.length === after.length && before.every((id, index) => id === after[index])
  );
}
