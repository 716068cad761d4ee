import { byUser } from '../frame/feeds';
import type { Gateway } from '../frame/gateway';
import type { Devices } from '../resources/devices';
import type { Goals } from '../resources/goals';
import type { MessageQueue } from '../resources/message-queue';
import type { Message } from '../resources/messages';
import { models } from '../resources/models';
import type { Projects } from '../resources/projects';
import type { Prompts } from '../resources/prompts';
import type { Threads, Transition } from '../resources/threads';
import { Conversation, type Scenario } from './conversation';
import { scenarioFor } from './scenarios';

interface Run {
  userId: string;
  threadId: string;
  conversation: Conversation;
  cancel: AbortController;
}

/** Answers in threads. In each it does one thing at a time; what is said meanwhile waits in the queue. */
export class Agent {
  readonly #runs = new Map<string, Run>();

  constructor(
    private readonly closing: Gateway['closing'],
    private readonly threads: Threads,
    private readonly queue: MessageQueue,
    private readonly devices: Devices,
    private readonly projects: Projects,
    private readonly prompts: Prompts,
    private readonly goals: Goals,
  ) {
    this.#endBrokenRuns();
    threads.records.onRemove((_, { id }) => {
      this.#runs.get(id)?.cancel.abort();
      this.#runs.delete(id);
    });
  }

  /** Whether the agent works in the thread, or waits there for someone's answer. */
  isBusy(userId: string, threadId: string): boolean {
    return this.#runs.has(threadId) || this.prompts.openIn(userId, threadId).length > 0;
  }

  /** The step that is being written right now, if any. */
  unfinishedSteps(threadId: string): object[] {
    const step = this.#runs.get(threadId)?.conversation.unfinished;
    return step ? [step] : [];
  }

  /** Takes a message once, however often it is sent. */
  receive(userId: string, threadId: string, message: Message, queued: boolean) {
    if (this.#hasRecorded(threadId, message) || this.queue.has(threadId, message.id)) return;
    const isIdle = !this.isBusy(userId, threadId);
    if (isIdle && !queued) this.answer(userId, threadId, message);
    else {
      this.queue.add(threadId, message, queued ? 'queued' : 'steered');
      this.takeUpQueue(userId, threadId);
    }
  }

  /** Takes up the message at once. */
  answer(userId: string, threadId: string, message: Message, scenario = scenarioFor(message.text)) {
    this.#record(userId, threadId, message);
    this.perform(userId, threadId, scenario, message.text);
  }

  /** Plays the scenario, if there is one, and then answers what waits in the queue. */
  perform(userId: string, threadId: string, scenario?: Scenario, message = '') {
    const cancel = new AbortController();
    const signal = AbortSignal.any([cancel.signal, this.closing]);
    const { threads, devices, projects } = this;
    const conversation = new Conversation({ userId, threadId, threads, devices, projects, signal });
    conversation.message = message;
    const run = { userId, threadId, conversation, cancel };
    this.#runs.set(threadId, run);
    this.#work(run, scenario).catch((error) => {
      this.#runs.delete(threadId); // it can be spoken to again, as soon as the disk takes what it says
      console.error(`The agent got lost in thread ${threadId}:`, error);
    });
  }

  /** Answers what waits in the queue, unless there is something else to do first, or the user has stopped the agent. */
  takeUpQueue(userId: string, threadId: string) {
    const next = this.queue.next(threadId);
    if (!next || this.isBusy(userId, threadId)) return;
    const isPaused = this.threads.records.get(userId, threadId).status === 'cancelled';
    if (!isPaused || next.steered_at) this.perform(userId, threadId);
  }

  cancel(userId: string, threadId: string) {
    this.prompts.drop(userId, threadId);
    const run = this.#runs.get(threadId);
    if (run) run.cancel.abort();
    else if (this.threads.records.get(userId, threadId).status === 'suspended') {
      this.#end(userId, threadId, { to_status: 'cancelled' });
    }
  }

  async #work(run: Run, scenario?: Scenario) {
    const { userId, threadId, conversation, cancel } = run;
    let end: Transition = { to_status: 'completed', result_status: 'success' };
    const { records } = this.threads;
    if (records.get(userId, threadId).model_auto) records.change(userId, threadId, { model_id: models[0].model_id });
    this.threads.setStatus(userId, threadId, { to_status: 'running' });
    try {
      await scenario?.(conversation);
      for (let next = this.#takeNext(run); next; next = this.#takeNext(run)) {
        conversation.message = next.text;
        await scenarioFor(next.text)(conversation);
      }
      this.goals.reach(userId, threadId);
    } catch (error) {
      if (this.closing.aborted || !this.threads.records.find(userId, threadId)) return;
      const wasCancelled = cancel.signal.aborted;
      conversation.breakOff(wasCancelled ? 'cancelled' : 'error');
      if (wasCancelled) {
        end = { to_status: 'cancelled' };
      } else {
        console.error(`A scenario failed in thread ${threadId}:`, error);
        end = { to_status: 'failed', error: error instanceof Error ? error.message : String(error) };
      }
    }
    this.#runs.delete(threadId);
    this.#end(userId, threadId, end);
  }

  #end(userId: string, threadId: string, end: Transition) {
    if (end.to_status !== 'completed') this.queue.pause(threadId);
    this.threads.setStatus(userId, threadId, end);
  }

  #takeNext({ userId, threadId }: Run): Message | undefined {
    const next = this.queue.next(threadId);
    if (!next) return undefined;
    // A gateway that was killed in between has recorded the message and still has it in the queue.
    if (!this.#hasRecorded(threadId, next)) this.#record(userId, threadId, next);
    this.queue.drop(threadId, next.id);
    return next;
  }

  #record(userId: string, threadId: string, { id, text, attachments, images, sender_device_id }: Message) {
    this.threads.addMessage(userId, threadId, {
      type: 'user.message',
      event_id: id,
      payload: { text, attachments, images },
      provenance: byUser(sender_device_id),
    });
  }

  #hasRecorded(threadId: string, { id }: Message): boolean {
    for (const event of this.threads.feeds.events(threadId)) if (event.event_id === id) return true;
    return false;
  }

  /** What the agent did when the gateway ended can't be taken up again. */
  #endBrokenRuns() {
    const { records } = this.threads;
    for (const userId of records.owners()) {
      for (const { id, status } of records.list(userId)) {
        if (status !== 'running' && status !== 'pending') continue;
        this.#end(userId, id, { to_status: 'failed', error: 'The gateway stopped while I was working.' });
      }
    }
  }
}
