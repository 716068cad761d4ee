import type { Clock } from '@vorn/gateway-api/clock';
import type { PartialStep, ThreadEvent } from '@vorn/gateway-api/thread-events';
import type { MessageRows } from './message-rows';

/** Folds a thread's events into the rows of its transcript. */
export class ThreadFeedReducer {
  constructor(
    private readonly threadId: string,
    private readonly isSubagent: () => boolean,
    private readonly clock: Pick<Clock, 'now'>,
  ) {}

  /** Whether the rows changed. */
  reduce(event: ThreadEvent, rows: MessageRows): boolean {
    throw new Error(`not written: ${this.threadId} ${event.type} ${rows.size} ${this.isSubagent()}`);
  }

  /** A step that streams at the time of connecting, with its text so far: later pieces follow on that text. */
  seedPartial(rows: MessageRows, step: PartialStep): void {
    throw new Error(`not written: ${step.event_id} ${rows.size} ${this.clock.now()}`);
  }

  /**
   * Steps whose text was streamed to this client, which have not ended, and which are not among those that stream at
   * the time of connecting. The log may tell how they ended; those that it doesn't know by then were given up, and
   * `dropSteps` removes their text.
   */
  lostSteps(streaming: readonly PartialStep[]): string[] {
    throw new Error(`not written: ${streaming.length}`);
  }

  /** Call it with the lost steps once the log has been read up to the head of the connected frame. */
  dropSteps(rows: MessageRows, steps: readonly string[]): boolean {
    throw new Error(`not written: ${rows.size} ${steps.length}`);
  }

  /** False for an event of a tool call that has yet to be loaded: it shows only once the call does. */
  applied(event: ThreadEvent): boolean {
    throw new Error(`not written: ${event.type}`);
  }

  /** The row that holds the call. */
  messageIdFor(toolUseId: string): string | undefined {
    throw new Error(`not written: ${toolUseId}`);
  }
}
