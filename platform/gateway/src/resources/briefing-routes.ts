/*
 * Translates between HTTP requests and `Briefings`, which holds the state and the timing. Clients
 * start a run with the refresh route and then poll the latest one, and this polling is also what
 * completes a run that is due. Both routes for to-dos hand a function to `changeTodos`, which
 * applies it to the current list.
 */
import { isFlag, isOneOf, isText } from '../server/fields';
import type { Gateway } from '../server/gateway';
import { GatewayError } from '../server/gateway-error';
import { type Briefings, newTodo } from './briefings';

export function serveBriefings({ http, newId }: Gateway, briefings: Briefings) {
  http.on('GET /api/dashboard/latest', (_, { userId }) => {
    const { run, briefing } = briefings.latest(userId);
    // Until the first refresh there is no run, and the reply is an empty object. Below, a failed
    // run's own `status` is spread after “completed” and so replaces it.
    if (!run) return {};
    // After a failure, this includes the briefing from before, with its own time.
    return run.completed_at ? { status: 'completed', ...run, briefing } : { ...run, status: 'running', briefing: null };
  });

  // While a run is being written, `begin` returns that one, so repeated requests don't start a
  // second.
  http.on('POST /api/dashboard/refresh', (_, { userId }) => ({ ...briefings.begin(userId), status: 'running' }));

  http.on('POST /api/dashboard/todos text detail', ({ body }, { userId }) => {
    const todo = { ...newTodo, id: newId(), text: body.need('text', isText), detail: body.get('detail', isText) };
    return briefings.changeTodos(userId, (todos) => [...todos, todo]);
  });

  http.on('PATCH /api/dashboard/todos/{id} text detail bucket pinned', ({ params: { id }, body }, { userId }) => {
    // Only fields that the body contains get into `changes`, so the others keep their values.
    // Asking `has` first lets `pinned: false` count as a change.
    const changes = {
      ...(body.has('text') && { text: body.need('text', isText) }),
      ...(body.has('bucket') && { bucket: body.need('bucket', isOneOf('active', 'completed', 'recently_deleted')) }),
      ...(body.has('pinned') && { pinned: body.need('pinned', isFlag) }),
      ...body.given({ detail: isText }),
    };
    // The check runs on the same list that is then changed, and throwing from here leaves the
    // stored list as it was.
    return briefings.changeTodos(userId, (todos) => {
      if (!todos.some((todo) => todo.id === id)) {
        throw new GatewayError(404, 'TODO_NOT_FOUND', 'This to-do no longer exists.');
      }
      return todos.map((todo) => (todo.id === id ? { ...todo, ...changes } : todo));
    });
  });
}
