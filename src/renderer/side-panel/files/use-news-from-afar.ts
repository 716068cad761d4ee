import { KeyedRefreshGates } from '@vorn/client-core/store/keyed-refresh-gates';
import { useEffect } from 'react';
import { useStore } from '../../store/app-store';
import { fileStore } from '../../store/files/file-store';
import { fileRef, refKey } from '../../store/files/resource-ref';
import { reachability } from '../../store/gateway/reachability';
import { useVornStore } from '../../store/session/session-scope';
import { useIsSeen } from '../use-is-seen';

/** Slow devices and networks have other things to do while an agent calls one tool after the other. */
const gates = new KeyedRefreshGates();

/**
 * Keeps a file or folder of another device current while the user sees it. Those of this machine, which null stands for,
 * are watched. Others are read again: at once, when the agent may have changed something, when the user comes back from
 * another program, and when the device or the gateway is back.
 */
export function useNewsFromAfar(deviceId: string | null, path: string) {
  const isOnline = useVornStore(({ devices }) => devices.some((one) => one.deviceId === deviceId && one.isOnline));
  const isSeen = useIsSeen() && isOnline;
  useEffect(() => {
    if (!isSeen) return;
    const ref = fileRef(deviceId, path);
    const read = () => void gates.run(refKey(ref), () => fileStore().readAgain(ref), { trigger: 'ambient' });
    read();
    const stops = [
      useStore.subscribe((state, before) => {
        if (state.gitRefreshSeqByTarget !== before.gitRefreshSeqByTarget) read();
      }),
      reachability.onReturn(read),
      () => removeEventListener('focus', read),
    ];
    addEventListener('focus', read);
    return () => {
      for (const stop of stops) stop();
    };
  }, [isSeen, deviceId, path]);
}
