import type { ChatMessage, MessageMap } from '@vorn/client-core/feed/chat-message';
import { areRowsAlike } from '@vorn/client-core/feed/message-rows';
import { areSame } from '@vorn/client-core/store/are-same';

export interface ToolDevices {
  /** The place in the thread's log at which the agent first used each device. */
  joinSeqs: ReadonlyMap<string, number>;
  /** The devices of the latest calls that went to any. */
  latest: ReadonlySet<string>;
}

const NONE: ToolDevices = { joinSeqs: new Map(), latest: new Set() };

/** Rows that are still being streamed have no place in the log yet, and are the newest. */
const placeOf = ({ seq }: ChatMessage) => seq ?? Number.MAX_SAFE_INTEGER;

/** Returns the devices that a message's tool calls went to. */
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

/** Makes a selector for a growing transcript. It returns the same record until a call goes to another device. */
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
  return earlier.seq === later.seq && areSame(messageDeviceIds(earlier), messageDeviceIds(later));
}
