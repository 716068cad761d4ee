let refreshHandler: (() => Promise<void>) | null = null;
let refreshInFlight: Promise<void> | null = null;

/** Installs the one handler that reads the stored credential again and checks it. */
export function onAuthRefresh(handler: () => Promise<void>) {
  refreshHandler = handler;
}

/** Calls that are refused at the same time share one refresh. */
export async function refreshAuth() {
  if (!refreshHandler) return;
  refreshInFlight ??= refreshHandler().finally(() => {
    refreshInFlight = null;
  });
  await refreshInFlight;
}
