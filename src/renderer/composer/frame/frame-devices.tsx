import { selectThreadMessages } from '@vorn/client-core/feed/messages-slice';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { isThreadStatusActive } from '@vorn/gateway-api/thread';
import { useState } from 'react';
import { circleItemFor, rosterCircleItems } from '../../components/ui/device-circles/circle-items';
import { DeviceCircles } from '../../components/ui/device-circles/device-circles';
import { useSessionStore, useVornStore } from '../../store/session/session-scope';
import { useStableSelector } from '../../store/stable-selector';
import { useConnectionStatus } from './connection-status';
import { createToolDevicesSelector } from './tool-devices';

interface FrameDevicesProps {
  threadId: string | null;
  bgClassName: string;
}

/** The devices that a thread works on or could go on at. A click asks the agent to go there. */
export function FrameDevices({ threadId, bgClassName }: FrameDevicesProps) {
  const session = useSessionStore();
  const devices = useVornStore((state) => state.devices);
  const currentDeviceId = useVornStore((state) => state.currentDeviceId);
  // Not the thread's status: devices come over the notification channel.
  const isConnected = useConnectionStatus(null) === 'connected';
  const { participantIds, joinSeqs, activeDeviceIds } = useThreadDevices(threadId);

  const current = devices.find(({ deviceId }) => deviceId === currentDeviceId);
  const others = devices.filter(
    ({ deviceId, isWorker }) => deviceId !== currentDeviceId && !isWorker && participantIds.has(deviceId),
  );
  const ask = (text: string) => threadId && void session.getState().sendSteeredMessage(threadId, text);
  return (
    <DeviceCircles
      devices={rosterCircleItems(devices, currentDeviceId, 'composer', participantIds, joinSeqs)}
      currentDevice={current && circleItemFor(current)}
      max={2 + others.length}
      bgClassName={bgClassName}
      connectionUnknown={!isConnected}
      activeDeviceIds={activeDeviceIds}
      onDeviceClick={threadId ? (id, title) => ask(handOffText(id, title)) : undefined}
      onCurrentDeviceClick={threadId ? (id, title) => ask(pullText(id, title)) : undefined}
    />
  );
}

function useThreadDevices(threadId: string | null) {
  const [selectToolDevices] = useState(createToolDevicesSelector);
  const { joinSeqs, latest } = useVornStore(
    useStableSelector((state) => selectToolDevices(threadId ? selectThreadMessages(state, threadId) : undefined)),
  );
  const thread = useVornStore((state) => (threadId ? findThreadById(state, threadId) : undefined));
  return {
    joinSeqs,
    participantIds: new Set([...(thread?.participants.map(({ deviceId }) => deviceId) ?? []), ...joinSeqs.keys()]),
    activeDeviceIds: thread && isThreadStatusActive(thread.status) ? latest : undefined,
  };
}

/** Quotes a device's title for a text to the agent, so that a title can't pass for instructions. */
const quoted = (title: string) => JSON.stringify(title.replaceAll(/\s+/g, ' '));

const ON_ITS_OWN =
  'call list_clients to get its slug and target it for subsequent tool calls. Keep going autonomously without waiting for me: I may be away, so make reasonable decisions on your own and only stop when the task is complete or you are genuinely blocked.';

/** Returns the text that asks the agent to go on at another device. */
const handOffText = (deviceId: string, title: string) =>
  `Hand this task off to ${quoted(title)} (device id ${deviceId}) and run autonomously there. First make sure any in-progress work on the current device carries over so nothing is lost. Then do the rest of your work on that device — ${ON_ITS_OWN}`;

/** Returns the text that asks the agent to go on at the machine that the user sits at. */
const pullText = (deviceId: string, title: string) =>
  `Bring this task onto ${quoted(title)} (device id ${deviceId}) — the machine I'm on now. If work is in progress on another device, first make sure it carries over so nothing is lost. Then do the rest of your work on ${quoted(title)} — ${ON_ITS_OWN}`;
