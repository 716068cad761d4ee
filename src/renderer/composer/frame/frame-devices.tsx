import { selectThreadMessages } from '@vorn/client-core/feed/messages-slice';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { isThreadStatusActive } from '@vorn/gateway-api/thread';
import { useState } from 'react';
import { circleItemFor, rosterCircleItems } from '../../components/ui/device-circles/circle-items';
import { DeviceCircles } from '../../components/ui/device-circles/device-circles';
import { useSessionStore, useVornStore } from '../../store/session/session-scope';
import { useStableSelector } from '../../store/stable-selector';
import { useConnectionStatus } from './connection-status';
import { handOffText, pullText } from './continue-elsewhere';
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
