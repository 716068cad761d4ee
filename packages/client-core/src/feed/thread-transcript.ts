import type { Clock } from '@vorn/gateway-api/clock';
import {
  type DurableThreadEvent,
  type PartialStep,
  parseThreadEvent,
  type ThreadEvent,
  type ThreadSignal,
} from '@vorn/gateway-api/thread-events';
import { BACKFILL_PAGE, type ThreadEventsQuery } from '@vorn/gateway-api/threads';
import type { ChatMessage, MessageMap } from './chat-message';
import { ThreadFeedReducer } from './feed-reducer';
import type { MessageRows } from './message-rows';
import { type EffectContext, openPrompts, withoutOldTokenCounts } from './thread-event-effects';

export interface ThreadTranscriptPorts {
  fetchPage(query: ThreadEventsQuery): Promise<{ events: unknown[]; hasMore: boolean }>;
  readRows(): MessageMap | undefined;
  /** Also called for each page of the log, with the same map when the page changed nothing. */
  commitRows(rows: MessageMap): void;
  /** Called for each new event once its rows are shown, except for outdated token counts. Older pages have no effects. */
  applyEffect(event: ThreadEvent, context: EffectContext): void;
  isSubagent(): boolean;
  clock: Clock;
}

/** An event's place in the log, which it keeps even when it can't be read. */
interface LogEntry {
  seq: number;
  event: DurableThreadEvent | null;
}

/** What was applied to the rows and has yet to be shown. */
interface Draft {
  rows: MessageRows;
  hasChanged: boolean;
  /** New rows may have to move to their place in the log. */
  hasNewEvents: boolean;
  /** The events whose effects follow once the rows are shown. */
  news: ThreadEvent[];
}

/**
 * The part of a thread's log that this client has: a stretch with nothing missing, of which each event was applied
 * once. Pages may therefore arrive at any time: events after the head are new, and the others are known.
 */
export class ThreadTranscript {
  readonly reducer: ThreadFeedReducer;
  /** Somebody reads older rows, which must stay. */
  isReadAbove = false;
  private head = -1;
  /** Where the stretch begins; null until something is loaded. */
  private oldest: number | null = null;
  private isClosed = false;
  private draft: Draft | null = null;

  constructor(
    threadId: string,
    private readonly ports: ThreadTranscriptPorts,
  ) {
    this.reducer = new ThreadFeedReducer(threadId, ports.isSubagent, ports.clock);
  }

  /** The newest event applied; -1 before the first. */
  get headSeq() {
    return this.head;
  }

  get isLoaded() {
    return this.oldest !== null;
  }

  get hasOlder() {
    return this.oldest !== null && this.oldest > 0;
  }

  /**
   * Applies the next page of the log, or the newest one at first. Returns whether more events follow it. `live` returns
   * the events that came meanwhile, which may reach further back than the first page.
   */
  async readOn(live: () => readonly DurableThreadEvent[]): Promise<boolean> {
    const { isLoaded: wasLoaded } = this;
    const { entries, hasMore } = await this.fetchPage(wasLoaded ? { afterSeq: this.head } : { order: 'desc' });
    if (this.isLoaded !== wasLoaded) return false; // another page was first, and there may be a gap between the two
    const oldest = entries[0]?.seq ?? 0;
    const earlier = wasLoaded ? [] : live().filter(({ seq }) => seq < oldest);
    const news = entries.filter(({ seq }) => seq > this.head);
    this.head = news.at(-1)?.seq ?? this.head;
    this.oldest ??= oldest;
    this.applyEvents([...earlier, ...readable(news)], 'missed');
    return wasLoaded && hasMore;
  }

  /** Adds the page before the stretch, or begins anew with the one before a later place. `readOn` tells what lies between. */
  async loadOlder(beforeSeq = this.oldest) {
    if (beforeSeq === null) return;
    const { entries } = await this.fetchPage({ beforeSeq, order: 'desc' });
    const oldest = this.oldest ?? 0;
    if (beforeSeq < oldest) return; // the stretch begins later by now, and there would be a gap
    if (beforeSeq > oldest && this.isReadAbove) return; // what somebody reads by now would go
    this.oldest = entries[0]?.seq ?? 0;
    this.applyEvents(readable(entries), 'old');
  }

  /** Runs the task, and then shows all its changes in a single write of the rows. */
  together(task: (draft: Draft) => void, areLive = true) {
    if (this.draft) return task(this.draft);
    const known = this.ports.readRows();
    const draft: Draft = { rows: new Map(known), hasChanged: false, hasNewEvents: false, news: [] };
    this.draft = draft;
    try {
      task(draft);
    } finally {
      this.draft = null;
    }
    if (draft.hasNewEvents) this.ports.commitRows(known && !draft.hasChanged ? known : inLogOrder(draft.rows));
    else if (draft.hasChanged) this.ports.commitRows(draft.rows);
    this.applyEffects(draft.news, areLive);
    if (draft.hasNewEvents) this.leaveOlder();
  }

  /** Leaves out rows from before the stretch, once all know of them. A step's calls come right after its message. */
  private leaveOlder() {
    const rows = this.ports.readRows() ?? new Map();
    const stays = (row: ChatMessage) => placeOf(row) >= (this.oldest ?? 0) - 1;
    const [first] = rows.values(); // they are in the log's order
    if (first && !stays(first)) this.ports.commitRows(new Map([...rows].filter(([, row]) => stays(row))));
  }

  /** Applies events that follow the head without a gap. */
  append(events: readonly DurableThreadEvent[]) {
    const news = events.filter(({ seq }) => seq > this.head);
    const newest = news.at(-1);
    if (!newest) return;
    this.head = newest.seq;
    this.applyEvents(news, 'live');
  }

  applySignal(signal: ThreadSignal) {
    this.together((draft) => {
      this.reduce([signal], draft);
      draft.news.push(signal);
    });
  }

  /** Shows the text so far of the steps that stream at the time of connecting. */
  seedSteps(steps: readonly PartialStep[]) {
    if (steps.length === 0) return;
    this.together((draft) => {
      for (const step of steps) this.reducer.seedPartial(draft.rows, step);
      draft.hasChanged = true;
    });
  }

  /** Removes the text of steps that were given up, as `lostSteps` of the reducer names them. */
  dropSteps(steps: readonly string[]) {
    if (steps.length === 0) return;
    this.together((draft) => {
      draft.hasChanged = this.reducer.dropSteps(draft.rows, steps) || draft.hasChanged;
    });
  }

  /** Ends the transcript: pages that are still on their way change nothing. */
  close() {
    this.isClosed = true;
  }

  private async fetchPage(query: Omit<ThreadEventsQuery, 'limit'>) {
    const { events, hasMore } = await this.ports.fetchPage({ ...query, limit: BACKFILL_PAGE });
    return { entries: readEntries(events), hasMore };
  }

  private applyEvents(events: readonly DurableThreadEvent[], kind: 'live' | 'missed' | 'old') {
    if (this.isClosed) return;
    this.together((draft) => {
      draft.hasNewEvents = true;
      this.reduce(events, draft);
      if (kind !== 'old') draft.news.push(...events);
    }, kind === 'live');
  }

  private reduce(events: readonly ThreadEvent[], draft: Draft) {
    for (const event of events) {
      handle(event, () => {
        draft.hasChanged = this.reducer.reduce(event, draft.rows) || draft.hasChanged;
      });
    }
  }

  /** Called once the rows are shown, which effects read: the end of a turn withdraws messages not yet taken. */
  private applyEffects(events: readonly ThreadEvent[], live: boolean) {
    const context = { live, openPrompts: openPrompts(events) };
    for (const event of withoutOldTokenCounts(events)) handle(event, () => this.ports.applyEffect(event, context));
  }
}

/** Catches errors, so that an event that can't be handled doesn't keep those after it from the user. */
function handle(event: ThreadEvent, task: () => void) {
  try {
    task();
  } catch (error) {
    console.error('[thread-feed] Error handling event:', event.type, error);
  }
}

function readEntries(rows: readonly unknown[]): LogEntry[] {
  return rows.flatMap((row) => readEntry(row) ?? []).sort((a, b) => a.seq - b.seq);
}

function readEntry(row: unknown): LogEntry | null {
  const event = parseThreadEvent(row);
  if (event?.durable) return { seq: event.seq, event };
  if (event) {
    console.warn('[thread-feed] history contained transport frame', event.type);
    return null;
  }
  console.warn('[thread-feed] backfill: malformed event', row);
  const seq = typeof row === 'object' && row !== null && 'seq' in row ? row.seq : null;
  return typeof seq === 'number' ? { seq, event: null } : null;
}

const readable = (entries: readonly LogEntry[]) => entries.flatMap(({ event }) => event ?? []);

/** Sorts the rows by their place in the log, since events add theirs at the end. Rows without a place come last. */
function inLogOrder(rows: MessageRows): MessageMap {
  const places = [...rows.values()].map(placeOf);
  if (places.every((place, index) => index === 0 || place >= (places[index - 1] ?? 0))) return rows;
  return new Map([...rows].sort(([, a], [, b]) => placeOf(a) - placeOf(b)));
}

const placeOf = ({ seq }: ChatMessage) => seq ?? Number.MAX_SAFE_INTEGER;
