import { type Clock, sleep } from '@vorn/gateway-api/clock';
import type { LeaveAnswer, LeaveRequest } from '@vorn/shared/bridge';
import type { ShellWindow } from '@vorn/shell/shell';
import { type Bridge, emit, onPageEnd } from '../bridge';

/** A page that has not answered by then hangs, and is left without a question. */
const REACTION_MS = 10_000;
/** How long pages may save when the system ends the application, which then has little time itself. */
const LAST_SAVES_MS = 3000;

type Hear = (answer: LeaveAnswer) => void;

/** Asks pages whether the user may leave them. Each page asks the user itself if something would be lost. */
export class LeaveQuestions {
  readonly #clock: Clock;
  /** Who waits for the answer of each living page. */
  readonly #pages = new Map<ShellWindow, Set<Hear>>();
  /** Returns the windows that the latest question is about. */
  #asked: () => readonly ShellWindow[] = () => [];

  constructor(bridge: Bridge, clock: Clock) {
    this.#clock = clock;
    bridge.listen('answerLeaving', (window, answer) => {
      const waiting = this.#waitingFor(window);
      // Who stays in one window stays in all, also if they had agreed to leave before another was asked.
      const hearing = answer === 'stays' ? [...this.#pages.values()].flatMap((all) => [...all]) : [...waiting];
      for (const hear of hearing) hear(answer);
    });
  }

  /**
   * Asks one window after the other, and returns whether the user leaves them all. Pages where they have agreed to that
   * take no more input until they are gone, or until `stay` is called. A new question ends the one before.
   */
  async mayLeave(windows: () => readonly ShellWindow[], request: LeaveRequest): Promise<boolean> {
    this.stay(this.#asked().filter((window) => !windows().includes(window)));
    this.#asked = windows;
    let hasAskedUser: boolean;
    do {
      hasAskedUser = false;
      for (const window of windows()) {
        const { leaves, isByUser } = await this.#ask(window, request);
        if (this.#asked !== windows) return false;
        if (!leaves) {
          this.stay(windows());
          return false;
        }
        hasAskedUser ||= isByUser;
      }
      // While the user was asked in one window, something may have been written in another, even in a new one.
    } while (hasAskedUser && windows().length > 1);
    return true;
  }

  /** Lets pages save what they can before the application ends, whoever is being asked. */
  async end(windows: readonly ShellWindow[]): Promise<void> {
    this.#asked = () => [];
    const saved = Promise.all(windows.map((window) => this.#ask(window, { way: 'end' })));
    await Promise.race([saved, sleep(LAST_SAVES_MS, undefined, this.#clock)]);
  }

  stay(windows: readonly ShellWindow[]) {
    for (const window of windows) emit(window, 'onStaying');
  }

  #ask(window: ShellWindow, request: LeaveRequest): Promise<{ leaves: boolean; isByUser: boolean }> {
    const waiting = this.#pages.get(window);
    if (!waiting) return Promise.resolve({ leaves: true, isByUser: false }); // without a living page, nothing can be lost
    return new Promise((resolve) => {
      let isByUser = false;
      const hear = (answer: LeaveAnswer) => {
        stopWaiting();
        if (answer === 'asks') {
          isByUser = true;
          void window.focus(); // the question may be behind other windows
        }
        if (answer !== 'leaves' && answer !== 'stays') return;
        waiting.delete(hear);
        resolve({ leaves: answer === 'leaves', isByUser });
      };
      const stopWaiting = this.#clock.after(REACTION_MS, () => {
        this.#pages.delete(window); // it isn't asked again until it answers
        hear('leaves');
      });
      waiting.add(hear);
      emit(window, 'onLeaving', request);
    });
  }

  #waitingFor(window: ShellWindow): Set<Hear> {
    const known = this.#pages.get(window);
    if (known) return known;
    const waiting = new Set<Hear>();
    this.#pages.set(window, waiting);
    const stop = onPageEnd(window, () => {
      stop();
      this.#pages.delete(window);
      for (const hear of [...waiting]) hear('leaves');
    });
    return waiting;
  }
}
