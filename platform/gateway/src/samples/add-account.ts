/*
 * Gives one person the sample settings, connections, briefing and token costs. The briefing and
 * the costs are written inside clock.at, so that they carry a time some hours or days ago. The
 * person's existing threads supply the ids for to-dos and costs.
 */
import type { Resources } from '../resources';
import { newTodo } from '../resources/briefings';
import { needOffer } from '../resources/integration-offer';
import { cite, outsideItems } from '../resources/outside-world';
import type { Person } from '../resources/people';
import { briefing, brokenConnection, connections, settings, workdays } from './account';

const HOUR_MS = 3_600_000;

/** Fills a person's account. Call this after adding the threads, since some to-dos refer to them. */
export function addAccount(resources: Resources, { id: userId, email }: Person) {
  const { clock, newId } = resources.gateway;
  const threads = resources.threads.records.list(userId);
  resources.settings.change(userId, settings);
  for (const service of connections) resources.integrations.connect(userId, needOffer(service), email);
  // The service must be connected before its connection can be marked as expired.
  resources.integrations.connections.change(userId, brokenConnection, { expired: true });

  // A to-do without a thread, or with a title that no thread has, gets a null taskId.
  const todos = briefing.todos.map(({ thread, ...todo }) => ({
    ...newTodo,
    ...todo,
    id: newId(),
    taskId: threads.find(({ title }) => title === thread)?.id ?? null,
  }));
  clock.at(clock.now() - briefing.hoursAgo * HOUR_MS, () => {
    const run = resources.briefings.begin(userId);
    resources.briefings.publish(userId, run, { lede: briefing.lede, todos, citations: outsideItems.map(cite) });
  });

  for (const [index, { daysAgo, read, written, model_id }] of workdays.entries()) {
    // Days are dealt out to the threads in turn: with 4 threads, the sixth day (index 5) goes to
    // threads[1]. Without threads the index is NaN, nothing is found and no costs are added.
    const thread = threads[index % threads.length];
    if (!thread) return;
    const tokens = { input: read * 1000, output: written * 1000 };
    clock.at(clock.now() - daysAgo * 24 * HOUR_MS, () =>
      resources.threads.costs.add(
        userId,
        { ...thread, model_id: model_id ?? thread.model_id },
        {
          event_id: newId(),
          timestamp: clock.timestamp(),
          payload: { api_message_id: null, tokens },
        },
      ),
    );
  }
}
