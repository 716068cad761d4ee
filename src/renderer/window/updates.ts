import { useStore } from '../store/app-store';
import { restartNow } from '../store/notices/restart-now';

/** Offers downloaded updates, and says when a manual check has found none. Returns a function that stops this. */
export function followUpdates(): () => void {
  const { upsertToast } = useStore.getState();
  const stops = [
    desktopBridge.onUpdateDownloaded(({ version }) => offerUpdate(version)),
    desktopBridge.onUpdateNotAvailable(({ version }) =>
      upsertToast({
        id: 'updater:not-available',
        title: "You're up to date",
        description: `Running version ${version}`,
        type: 'info',
        outlivesSession: true,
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
