import { useStore } from '../store/app-store';
import { api } from '../store/gateway/api';

/** Opens the page on which the user manages plan and payment, in their browser. */
export async function openManageBilling() {
  try {
    await desktopBridge.openExternal(await api.billing.portal());
  } catch (error) {
    useStore.getState().notifyError('openManageBilling', error, 'Could not open billing');
  }
}
