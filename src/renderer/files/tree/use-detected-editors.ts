import type { DetectedEditor } from '@vorn/shared/bridge';
import { useEffect, useState } from 'react';
import { logHttpError } from '../../store/gateway/log-http-error';

/** The editors are detected once, and again after a failure. */
let detection: Promise<DetectedEditor[]> | null = null;

function detectEditors() {
  detection ??= desktopBridge.detectEditors().catch((error) => {
    detection = null;
    logHttpError('editors', error);
    return [];
  });
  return detection;
}

/** Returns the programs on this machine that can open a file. Empty until they are known. */
export function useDetectedEditors(enabled: boolean): readonly DetectedEditor[] {
  const [editors, setEditors] = useState<readonly DetectedEditor[]>([]);
  useEffect(() => {
    if (!enabled) return;
    let isCurrent = true;
    void detectEditors().then((found) => isCurrent && setEditors(found));
    return () => {
      isCurrent = false;
      setEditors([]);
    };
  }, [enabled]);
  return editors;
}
