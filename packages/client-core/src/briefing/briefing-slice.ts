import { type Briefing, type BriefingStatus, dashboard, type TodoPatch } from '@vorn/gateway-api/briefing';
import { errorMessage, UNREACHABLE } from '@vorn/gateway-api/http-error';
import { isSameData } from '../store/same-data';
import { shareNextRun } from '../store/take-turns';
import type { Slice } from '../store/vorn-store';
import { joinTexts } from '../text/join-texts';
import { TodoEdits } from './todo-edits';

export interface BriefingSlice {
  /** The newest briefing. It stays while the next one is written. */
  briefing: Briefing | null;
  /** Whether the gateway has answered if there is a briefing. */
  isBriefingKnown: boolean;
  briefingCreatedAt: string | null;
  /** The status of the newest run. */
  briefingStatus: BriefingStatus | null;
  /** Why the last request failed, in words for the user. */
  briefingError: string | null;
  briefingRefreshing: boolean;
  /** Follows an unfinished run until it ends. Answers whether the briefing is up to date. */
  fetchBriefing(): Promise<boolean>;
  /** Has a new briefing written. */
  refreshBriefing(): Promise<void>;
  /** Shows it at once, and returns whether it is saved. */
  addTodo(text: string, detail?: string): Promise<boolean>;
  /**
   * Shows it at once, and returns whether it is saved. With the versions on which its writer may have based it, the note
   * is merged with what has been written elsewhere since.
   */
  patchTodo(id: string, patch: TodoPatch, known?: readonly string[]): Promise<boolean>;
  /** Returns the gateway's id of a to-do. Waits until it is saved, and returns null when that fails. */
  savedTodoId(id: string): Promise<string | null>;
  resetBriefingRuntime(): void;
}

const POLL_INTERVAL_MS = 4000;
const TERMINAL: readonly BriefingStatus[] = ['completed', 'failed', 'cancelled'];

export function briefingRunActive(status: BriefingStatus | null): boolean {
  return status !== null && !TERMINAL.includes(status);
}

export const createBriefingSlice: Slice<BriefingSlice> =
  ({ ports, events, modules, uuid, clock, delivery }) =>
  (set, get) => {
    let cancelPoll: (() => void) | null = null;
    let isReset = false;
    const todos = new TodoEdits({
      clock,
      delivery,
      mintId: () => `optimistic-${uuid()}`,
      onChange: (todos) => set(({ briefing }) => (briefing ? { briefing: { ...briefing, todos } } : {})),
      read: async () => (await dashboard.getLatest(ports.http)).briefing?.todos ?? null,
      readAgain: () => void get().fetchBriefing(),
    });

    const showError = (error: unknown) => set({ briefingError: errorMessage(error, UNREACHABLE) });
    const fail = (op: string, error: unknown) => {
      ports.onHttpError(op, error);
      showError(error);
    };
    /** Returns whether it is saved. The window is held for the text, unless that is null. */
    const isSaved = (op: string, message: string, edit: Promise<boolean>, text: string | null): Promise<boolean> => {
      const saved = edit.catch((error) => {
        events.emit('opFailed', { op, message, error });
        showError(error);
        return false;
      });
      if (text !== null) ports.holdWindowFor?.(saved, { text, threadId: null });
      return saved;
    };

    function poll() {
      if (isReset) return;
      cancelPoll ??= clock.after(POLL_INTERVAL_MS, () => {
        cancelPoll = null;
        if (!briefingRunActive(get().briefingStatus)) return;
        void get().fetchBriefing();
        poll();
      });
    }

    return {
      briefing: null,
      isBriefingKnown: false,
      briefingCreatedAt: null,
      briefingStatus: null,
      briefingError: null,
      briefingRefreshing: false,

      fetchBriefing: shareNextRun(clock, async () => {
        if (!modules.briefing) return true;
        const adoptTodos = todos.beginRead();
        try {
          const { briefing, createdAt, status } = await dashboard.getLatest(ports.http);
          const read = briefing && { ...briefing, todos: adoptTodos(briefing.todos) };
          const { briefing: shown } = get();
          set({
            ...(read && { briefing: isSameData(read, shown) ? shown : read, briefingCreatedAt: createdAt }),
            isBriefingKnown: true,
            briefingStatus: status,
            briefingError: null,
          });
          if (briefingRunActive(status)) poll();
          return true;
        } catch (error) {
          fail('fetchBriefing', error);
          return false;
        }
      }),

      async refreshBriefing() {
        if (!modules.briefing) return;
        set({ briefingRefreshing: true });
        try {
          const { status } = await dashboard.refresh(ports.http);
          set({ briefingStatus: status, briefingError: null });
          poll();
          await get().fetchBriefing();
        } catch (error) {
          fail('refreshBriefing', error);
        } finally {
          set({ briefingRefreshing: false });
        }
      },

      async addTodo(text, detail) {
        if (!modules.briefing || !get().briefing) return false;
        const edit = todos.add({ text, detail }, () => dashboard.addTodo(ports.http, text, detail)).then(() => true);
        return isSaved('addTodo', 'Failed to add task', edit, detail ? `${text}\n${detail}` : text);
      },

      async patchTodo(id, patch, known) {
        if (!modules.briefing || !get().briefing) return false;
        const save = (change: TodoPatch) =>
          todos.patch(id, change, (givenId) => dashboard.patchTodo(ports.http, givenId, change));
        // No push tells what others have written since.
        const edit = known
          ? todos.storedNote(id).then((stored) => save({ detail: joinTexts(patch.detail ?? '', stored, known).trim() }))
          : save(patch);
        return isSaved('patchTodo', 'Failed to save task', edit, known ? null : (patch.detail ?? patch.text ?? ''));
      },

      savedTodoId: (id) => todos.givenId(id),

      resetBriefingRuntime() {
        isReset = true;
        cancelPoll?.();
      },
    };
  };
