import type { LucideIcon } from 'lucide-react';
import type { AppSlice } from '../app-state';
import { logHttpError } from '../gateway/log-http-error';
import { presentError } from './error-presentation';
import { unreadableRowsToast } from './unreadable-rows';

export interface ToastAction {
  label: string;
  onClick(): void;
  /** Text before an action that is drawn as a link. */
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
  /** How long the toast stays. By default, it stays if it has something to click, and otherwise disappears after a while. */
  durationMs?: number;
  /** Replaces the icon of the toast's type. */
  icon?: LucideIcon;
  /** Shows two lines of the description at most. */
  clampDescription?: boolean;
  /** Whether it stays until the user closes it. */
  sticky?: boolean;
  /**
   * What is lost with it, if nothing else has that, in a few words. No newer toast takes its place then, who leaves the
   * window is asked, and after a sign-in that has run out, it is there again for the same user.
   */
  holds?: string;
  /** Whether it stays after a sign-out, since it isn't about the user. Other toasts are removed. */
  outlivesSession?: boolean;
}

export interface ToastsSlice {
  /** The oldest first. */
  toasts: readonly Toast[];
  /** The version of an update that waits for a restart. */
  updateReadyVersion: string | null;
  addToast(toast: Omit<Toast, 'id'>): void;
  /** Replaces the toast with the same id if it is still shown, and adds the toast otherwise. */
  upsertToast(toast: Toast): void;
  removeToast(id: string): void;
  setUpdateReadyVersion(version: string | null): void;
  /** Tells the user of a failure. `label` names it in the log; `fallback` is the text for errors that have none. */
  notifyError(label: string, error: unknown, fallback: string, more?: Partial<Toast>): void;
  /** Tells the user that rows of a list could not be read. `label` is the name of one row. */
  notifyDropped(label: string, count: number): void;
}

const MAX_TOASTS = 3;

/** Drops the oldest toasts that are too many, except those that hold something, and the newest. */
function latest(toasts: readonly Toast[]) {
  let excess = toasts.length - MAX_TOASTS;
  const newest = toasts.at(-1);
  return toasts.filter((toast) => toast.holds !== undefined || toast === newest || excess-- <= 0);
}

export const createToastsSlice: AppSlice<ToastsSlice> = (set, get) => ({
  toasts: [],
  updateReadyVersion: null,
  addToast: (toast) => get().upsertToast({ id: crypto.randomUUID(), ...toast }),
  upsertToast: (toast) =>
    set(({ toasts }) => ({
      toasts: toasts.some(({ id }) => id === toast.id)
        ? toasts.map((shown) => (shown.id === toast.id ? toast : shown))
        : latest([...toasts, toast]),
    })),
  removeToast: (id) =>
    set((state) => {
      const toasts = state.toasts.filter((toast) => toast.id !== id);
      return toasts.length === state.toasts.length ? state : { toasts };
    }),
  setUpdateReadyVersion: (updateReadyVersion) => set({ updateReadyVersion }),
  notifyError(label, error, fallback, more) {
    logHttpError(label, error);
    const title = presentError(error, fallback);
    if (title !== null) get().addToast({ title, type: 'error', ...more });
  },
  notifyDropped: (label, count) => get().upsertToast(unreadableRowsToast(get, label, count)),
});
