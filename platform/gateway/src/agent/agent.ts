import type { MessageQueue } from '../resources/message-queue';
import type { Message } from '../resources/messages';
import { models } from '../resources/models';
import type { Prompt } from '../resources/prompts';
import { isOver, type Transition } from '../resources/threads';
import { byUser } from '../server/feeds';
import { GatewayError } from '../server/gateway-error';
import { Conversation, type Scenario, type Work } from './conversation';
import { goOnAfter } from './prompt-answers';
import { readExtras } from './read-extras';
import { answerTo } from './scenarios';
import type { ToolAnswer } from './tools';

interface Run {
  userId: string;
  threadId: string;
  conversation: Conversation;
  cancel: AbortController;
  /** What the agent does next in this run, before it looks into the queue. */
  plans: Scenario[];
}

const replyTo =
  (message: Message, scenario?: Scenario): Scenario =>
  async (conversation) => {
    await readExtras(conversation, message);
    await answerTo(message.text, scenario)(conversation);
  };

/** The scripted agent. In each thread it does one thing at a time, and new messages wait in the queue. */
export class Agent {
  readonly #runs = new Map<string, Run>();

  constructor(
    private readonly work: Work,
    private readonly queue: MessageQueue,
  ) {
    work.threads.records.onRemove((_, { id }) => {
      this.#runs.get(id)?.cancel.abort();
      this.#runs.delete(id);
    });
  }

  /** Ends the runs that were interrupted when the gateway stopped. From then on, events wake threads. */
  start() {
    const { threads } = this.work;
    for (const userId of threads.records.owners()) {
      for (const { id, status, suspended_reason } of threads.records.list(userId)) {
        if (status !== 'running' && status !== 'pending' && suspended_reason !== 'awaiting_subagent') continue;
        this.#end(userId, id, { to_status: 'failed', error: 'The gateway stopped while I was working.' });
      }
    }
    threads.onDelivery((userId, { id, status }, { text }) => {
      const isLeftAlone = status === 'cancelled' || this.work.prompts.openIn(userId, id).length > 0;
      if (this.#runs.has(id) || !isLeftAlone) this.perform(userId, id, (conversation) => conversation.say(text));
    });
  }

  /** Whether the agent works in the thread, or waits there for an answer. */
  isBusy(userId: string, threadId: string): boolean {
    return this.#runs.has(threadId) || this.work.prompts.openIn(userId, threadId).length > 0;
  }

  /** Returns the step that is being written right now, if any. */
  unfinishedSteps(threadId: string): object[] {
    const step = this.#runs.get(threadId)?.conversation.unfinished;
    return step ? [step] : [];
  }

  /** Takes a message. One that is sent again is ignored. */
  receive(userId: string, threadId: string, message: Message, queued: boolean) {
    if (this.#hasRecorded(threadId, message) || this.queue.has(threadId, message.id)) return;
    const isIdle = !this.isBusy(userId, threadId);
    if (isIdle && !queued) this.answer(userId, threadId, message);
    else {
      this.queue.add(threadId, message, queued ? 'queued' : 'steered');
      this.takeUpQueue(userId, threadId);
    }
  }

  /** Records the message and answers it at once. */
  answer(userId: string, threadId: string, message: Message, scenario?: Scenario) {
    this.#record(userId, threadId, message);
    this.perform(userId, threadId, replyTo(message, scenario));
  }

  /** Goes on after a person has answered a prompt. */
  takeAnswer({ asker_id, task_id, request }: Prompt, answer: ToolAnswer) {
    const run = this.#runs.get(task_id);
    if (run) run.conversation.takeAnswer(answer);
    else this.perform(asker_id, task_id, goOnAfter(request, answer));
  }

  /** Plays scenarios. If the agent is at work in the thread, they follow what it does. */
  perform(userId: string, threadId: string, ...plans: Scenario[]) {
    const present = this.#runs.get(threadId);
    if (present) {
      present.plans.push(...plans);
      return;
    }
    const cancel = new AbortController();
    const run: Run = {
      userId,
      threadId,
      plans,
      cancel,
      conversation: new Conversation({
        ...this.work,
        userId,
        threadId,
        signal: AbortSignal.any([cancel.signal, this.work.gateway.closing]),
        listen: () => this.#listen(run),
        sendOut: (name, prompt, scenario = answerTo(prompt)) => this.#sendOut(userId, threadId, name, prompt, scenario),
      }),
    };
    this.#runs.set(threadId, run);
    this.#play(run).catch((error) => {
      this.#runs.delete(threadId); // people can write to it again
      console.error(`The agent got lost in thread ${threadId}:`, error);
    });
  }

  /** Answers the next message in the queue, unless the agent is busy or the user has stopped it. */
  takeUpQueue(userId: string, threadId: string) {
    const next = this.queue.next(threadId);
    if (next?.steered_at) this.#runs.get(threadId)?.conversation.wake();
    if (!next || this.isBusy(userId, threadId)) return;
    const isPaused = this.work.threads.records.get(userId, threadId).status === 'cancelled';
    if (!isPaused || next.steered_at) this.perform(userId, threadId);
  }

  /** Stops the agent in a thread, and its subagents. */
  cancel(userId: string, threadId: string) {
    const { prompts, threads } = this.work;
    for (const { id } of this.#busyChildren(userId, threadId)) this.cancel(userId, id);
    prompts.drop(userId, threadId);
    const run = this.#runs.get(threadId);
    if (run) run.cancel.abort();
    else if (threads.records.get(userId, threadId).status === 'suspended') {
      this.#end(userId, threadId, { to_status: 'cancelled' });
    }
  }

  async #play(run: Run) {
    const { userId, threadId, conversation, cancel } = run;
    const { gateway, threads, goals } = this.work;
    const { records } = threads;
    let end: Transition;
    if (records.get(userId, threadId).model_auto) records.change(userId, threadId, { model_id: models[0].model_id });
    threads.setStatus(userId, threadId, { to_status: 'running' });
    try {
      for (let next = this.#next(run); next; next = this.#next(run)) await next(conversation);
      if (this.#busyChildren(userId, threadId).length > 0) {
        end = { to_status: 'suspended', reason: 'awaiting_subagent' };
      } else {
        goals.reach(userId, threadId);
        end = { to_status: 'completed', result_status: 'success' };
      }
    } catch (error) {
      if (gateway.closing.aborted || !records.find(userId, threadId)) return;
      const wasCancelled = cancel.signal.aborted;
      conversation.breakOff(wasCancelled ? 'cancelled' : 'error');
      if (wasCancelled) end = { to_status: 'cancelled' };
      else {
        if (!(error instanceof GatewayError)) console.error(`A scenario failed in thread ${threadId}:`, error);
        end = { to_status: 'failed', error: error instanceof Error ? error.message : String(error) };
      }
    }
    this.#runs.delete(threadId);
    this.#end(userId, threadId, end, conversation.lastWords);
  }

  #end(userId: string, threadId: string, end: Transition, lastWords = '') {
    const { threads } = this.work;
    if (end.to_status !== 'completed') this.queue.pause(threadId);
    threads.setStatus(userId, threadId, end);
    const { parent_task_id, agent_name, status } = threads.records.get(userId, threadId);
    if (!parent_task_id || !isOver({ status })) return;
    const text = `The subagent "${agent_name}" ${status}: ${end.error ?? lastWords}`;
    threads.deliver(userId, parent_task_id, { source: 'subagent_finished', text, trigger_id: threadId });
  }

  #next(run: Run): Scenario | undefined {
    const message = this.queue.next(run.threadId);
    return run.plans.shift() ?? (message && this.#take(run, message));
  }

  /** Takes messages that were steered into the turn. Called between two steps; the answers follow after the turn. */
  #listen(run: Run) {
    for (const message of this.queue.list(run.threadId)) {
      if (message.steered_at && !message.locked) run.plans.push(this.#take(run, message));
    }
  }

  #take({ userId, threadId }: Run, message: Message): Scenario {
    // If the gateway was killed between these two steps, the message is recorded but still in the queue.
    if (!this.#hasRecorded(threadId, message)) this.#record(userId, threadId, message);
    this.queue.drop(threadId, message.id);
    return replyTo(message);
  }

  #record(userId: string, threadId: string, { id, text, attachments, images, sender_device_id }: Message) {
    this.work.threads.addMessage(userId, threadId, {
      type: 'user.message',
      event_id: id,
      payload: { text, attachments, images },
      provenance: byUser(sender_device_id),
    });
    this.work.goals.goOn(userId, threadId);
  }

  #hasRecorded(threadId: string, { id }: Message): boolean {
    for (const event of this.work.threads.feeds.events(threadId)) if (event.event_id === id) return true;
    return false;
  }

  #sendOut(userId: string, parent_task_id: string, agent_name: string, prompt: string, scenario: Scenario): string {
    const { gateway, threads } = this.work;
    const { participants, project_id } = threads.records.get(userId, parent_task_id);
    const { id } = threads.begin(userId, {
      id: gateway.newId(),
      kind: 'subagent',
      title: prompt,
      prompt,
      parent_task_id,
      agent_name,
      project_id,
      participants,
    });
    const payload = { text: prompt, attachments: [], images: [] };
    threads.addMessage(userId, id, { type: 'user.message', payload, provenance: { actor: 'agent' } });
    this.perform(userId, id, scenario);
    return id;
  }

  #busyChildren(userId: string, threadId: string) {
    return this.work.threads.children(userId, threadId).filter((child) => !isOver(child));
  }
}
