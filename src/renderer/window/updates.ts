import { useStore } from '../store/app-store';
import { restartNow } from '../store/notices/toasts-slice';

/** The toast that answers a manual check. Its next answer takes its place. */
const ANSWER = { id: 'updater:not-available', outlivesSession: true };

/** Offers downloaded updates, and says when a manual check has found none or failed. Returns a function that stops this. */
export function followUpdates(): () => void {
  const { upsertToast } = useStore.getState();
  const stops = [
    desktopBridge.onUpdateDownloaded(({ version }) => offerUpdate(version)),
    desktopBridge.onUpdateNotAvailable(({ version }) =>
      upsertToast({
        ...ANSWER,
        title: "You're up to date",
        description: `Running version ${version}`,
        type: 'info',
      }),
    ),
    desktopBridge.onUpdateCheckFailed(() =>
      upsertToast({
        ...ANSWER,
        title: "Couldn't check for updates",
        description: 'Check your connection, and try again.',
        type: 'error',
      }),
    ),
  ];
  void desktopBridge.getDownloadedUpdate().then((version) => version && offerUpdate(version));
  return () => {
    for (const stop of stops) stop();
  };
}

function offerUpdate(version: string) {
  const { setUpdateReadyVersion, upsertToast } = useStore.getState();
  setUpdateReadyVersion(version);
  const isRunning = __VORN_CLIENT_VERSION__.startsWith(`${version}+`);
  upsertToast({
    id: 'updater:downloaded',
    title: isRunning ? 'Restart needed' : 'Update ready',
    description: isRunning ? 'The files of Vorn have changed' : `Restart to install ${version}`,
    type: 'info',
    actions: [restartNow(useStore.getState)],
    outlivesSession: true,
  });
}
