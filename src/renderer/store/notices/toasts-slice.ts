import { counted } from '@vorn/client-core/text/counted';
import type { LucideIcon } from 'lucide-react';
import type { AppSlice, GetAppState } from '../app-state';
import { logHttpError } from '../gateway/log-http-error';
import { presentError } from './error-presentation';

export interface ToastAction {
  label: string;
  onClick(): void;
  /** Stands before an action that is drawn as a link. */
  prefix?: string;
}

export interface Toast {
  id: string;
  title: string;
  description?: string;
  type: 'info' | 'warning' | 'error';
  actions?: readonly ToastAction[];
  /** Makes the whole toast one control. */
  onClick?(): void;
  /** Without it, a toast that has something to click stays, and others go after a while. */
  durationMs?: number;
  /** In place of the icon of its type. */
  icon?: LucideIcon;
  /** Shows two lines of the description at most. */
  clampDescription?: boolean;
  /** Never goes by itself. */
  sticky?: boolean;
  /** Has nothing to do with who is signed in. Other toasts go when they leave. */
  outlivesSession?: boolean;
}

export interface ToastsSlice {
  /** The oldest first. */
  toasts: readonly Toast[];
  /** The version of an update that waits for a restart. */
  updateReadyVersion: string | null;
  addToast(toast: Omit<Toast, 'id'>): void;
  /** Takes the place of the toast with the same id, if that one still shows. */
  upsertToast(toast: Toast): void;
  removeToast(id: string): void;
  setUpdateReadyVersion(version: string | null): void;
  /** Tells that something failed. `label` names it in the log; `fallback` is for errors that bring no text of their own. */
  notifyError(label: string, error: unknown, fallback: string, actions?: readonly ToastAction[]): void;
  /** Tells that rows of a list could not be read. `label` is what one of them is called. */
  notifyDropped(label: string, count: number): void;
}

const MAX_TOASTS = 3;

/** Installs the update that was downloaded. */
export const restartNow = (getAppState: GetAppState): ToastAction => ({
  label: 'Restart now',
  onClick: () =>
    void desktopBridge
      .quitAndInstallUpdate()
      .catch((error) => getAppState().notifyError('quitAndInstallUpdate', error, 'The update could not be installed.')),
});

export const createToastsSlice: AppSlice<ToastsSlice> = (set, get) => ({
  toasts: [],
  updateReadyVersion: null,
  addToast: (toast) => get().upsertToast({ id: crypto.randomUUID(), ...toast }),
  upsertToast: (toast) =>
    set(({ toasts }) => ({
      toasts: toasts.some(({ id }) => id === toast.id)
        ? toasts.map((shown) => (shown.id === toast.id ? toast : shown))
        : [...toasts, toast].slice(-MAX_TOASTS),
    })),
  removeToast: (id) =>
    set((state) => {
      const toasts = state.toasts.filter((toast) => toast.id !== id);
      return toasts.length === state.toasts.length ? state : { toasts };
    }),
  setUpdateReadyVersion: (updateReadyVersion) => set({ updateReadyVersion }),
  notifyError(label, error, fallback, actions) {
    logHttpError(label, error);
    const title = presentError(error, fallback);
    if (title !== null) get().addToast({ title, type: 'error', actions });
  },
  notifyDropped(label, count) {
    const version = get().updateReadyVersion;
    get().upsertToast({
      id: `parseList:${label}`,
      title: `${counted(count, label)} couldn’t be displayed`,
      type: 'warning',
      ...(version === null
        ? { description: 'Try updating your app, or file a bug report if the issue persists.' }
        : {
            description: `An update to ${version} is staged — restart to install.`,
            actions: [restartNow(get)],
          }),
    });
  },
});
