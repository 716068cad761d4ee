/*
 * Connects the HTTP routes and the socket of threads to the stores and the agent. Handlers check
 * the input, look the thread up under the caller's user id, and then pass the work on. That lookup
 * matters because the queue and the feeds are addressed by thread id alone. New messages go to the
 * agent, which also gets the queue to take up after an edit. The handlers keep no state of their
 * own.
 */
import type { Agent } from '../agent/agent';
import { findScenario } from '../agent/scenarios';
import { latestFirst } from '../server/clock';
import { isFlag, isText, isUuid } from '../server/fields';
import type { Gateway } from '../server/gateway';
import { GatewayError } from '../server/gateway-error';
import { pageOf } from '../server/pages';
import { closeCodes } from '../server/socket';
import type { Blobs } from './blobs';
import type { MessageQueue } from './message-queue';
import { readFiles, readMessage, readModelSelection } from './messages';
import type { Projects } from './projects';
import type { Prompts } from './prompts';
import type { Threads } from './threads';
import type { Workspaces } from './workspaces';

interface Work {
  blobs: Blobs;
  threads: Threads;
  workspaces: Workspaces;
  projects: Projects;
  prompts: Prompts;
  queue: MessageQueue;
  agent: Agent;
}

export function serveThreads(
  { http, sockets, newId }: Gateway,
  { blobs, threads, workspaces, projects, prompts, queue, agent }: Work,
) {
  const { records, feeds } = threads;

  http.on('GET /api/tasks?archived&limit&offset', ({ query }, { userId }) => {
    // Any value but "true", or none, lists the threads that aren't archived.
    const archived = query.get('archived') === 'true';
    const tasks = records
      .list(userId)
      .filter((thread) => thread.archived === archived && thread.kind === 'interactive')
      .sort(latestFirst('last_interaction_at'));
    // The total counts the threads before paging, so a client can tell how many lie beyond its
    // page.
    return { tasks: pageOf(tasks, query), total_count: tasks.length };
  });

  http.on(
    'POST /api/tasks id project_id prompt workspace_id title client_event_id model_selection extra_task_ids extra_todo_ids files',
    ({ body }, { userId, deviceId }) => {
      // The client chooses the id, which makes a repeated request harmless: if the thread already
      // belongs to this user, nothing is created or sent to the agent, and the existing thread is
      // returned. An id that belongs to another user gives a 409.
      const id = body.need('id', isUuid);
      const owner = records.ownerOf(id);
      if (owner !== undefined && owner !== userId) throw new GatewayError(409, 'THREAD_EXISTS', 'This id is taken.');
      if (owner === undefined) {
        const message = readMessage(body, { userId, deviceId }, blobs, newId);
        const project_id = body.get('project_id', isUuid);
        // The result is dropped. The lookup is made under the caller's user id before the project
        // id is stored with the thread.
        if (project_id) projects.get(userId, project_id);
        workspaces.beginThread(userId, deviceId, {
          id,
          title: body.get('title', isText),
          prompt: message.text,
          project_id,
          workspace_id: body.get('workspace_id', isUuid),
          ...readModelSelection(body),
        });
        // The thread has to exist by now, since the agent gets only its id. The last argument is
        // the flag that the messages route reads from "queued".
        agent.receive(userId, id, message, false);
      }
      return { task: records.get(userId, id) };
    },
  );

  http.on('GET /api/tasks/{id}', ({ params: { id } }, { userId }) => ({
    task: records.get(userId, id),
    pending_prompts: prompts.openIn(userId, id).map(({ request }) => request),
  }));

  http.on('GET /api/tasks/{id}/children', ({ params }, { userId }) => ({
    children: threads.children(userId, records.get(userId, params.id).id),
  }));

  http.on('PATCH /api/tasks/{id} title project_id', ({ params: { id }, body }, { userId }) => {
    const changes = body.given({ title: isText, project_id: isUuid });
    if (changes.project_id) projects.get(userId, changes.project_id);
    const task = records.change(userId, id, changes);
    // Compares with undefined because null is a change too: it takes the thread out of its
    // project. A request that changes only the title leaves the workspace alone.
    if (changes.project_id !== undefined && task.workspace_id) workspaces.followThreads(userId, task.workspace_id);
    return { task };
  });

  http.on(
    'POST /api/tasks/{id}/messages prompt client_event_id model_selection files queued',
    ({ params: { id }, body }, { userId, deviceId }) => {
      const { reasoning_by_model } = records.get(userId, id);
      const message = readMessage(body, { userId, deviceId }, blobs, newId);
      const choice = readModelSelection(body, reasoning_by_model);
      // The choice is stored before the agent receives the message, so the record already names
      // the new model when work on this message starts. Without a choice the record isn't touched.
      if (Object.keys(choice).length > 0) records.change(userId, id, choice);
      // Does nothing if the device already takes part.
      threads.join(userId, id, deviceId);
      agent.receive(userId, id, message, body.get('queued', isFlag) ?? false);
    },
  );

  http.on(
    'PATCH /api/tasks/{id}/messages/{messageId} prompt files steer lock before after',
    ({ params: { id, messageId }, body }, { userId }) => {
      // Called for its check: the queue methods below take no user id, so this ties the thread to
      // the caller.
      records.get(userId, id);
      const changes = {
        ...(body.has('prompt') && { text: body.need('prompt', isText) }),
        ...(body.has('files') && readFiles(body, userId, blobs)),
        ...(body.has('lock') && { locked: body.need('lock', isFlag) }),
      };
      // One request may edit, steer and move a message, in this order. The message is read again
      // afterwards, so the reply shows the outcome of all steps.
      if (Object.keys(changes).length > 0) queue.change(id, messageId, changes);
      if (body.get('steer', isFlag)) queue.steer(id, messageId);
      for (const side of ['before', 'after'] as const) {
        const anchorId = body.get(side, isUuid);
        if (anchorId) queue.move(id, messageId, anchorId, side);
      }
      const message = queue.get(id, messageId);
      // A locked message is held back, so the agent is prompted only once the lock is off. The
      // reply was read before this call, as the agent may take the message out of the queue.
      if (!message.locked) agent.takeUpQueue(userId, id);
      return message;
    },
  );

  http.on('DELETE /api/tasks/{id}/messages/{messageId}', ({ params: { id, messageId } }, { userId }) =>
    queue.remove(records.get(userId, id).id, messageId),
  );

  http.on('POST /api/tasks/{id}/cancel', ({ params }, { userId }) => {
    agent.cancel(userId, records.get(userId, params.id).id);
  });

  http.on('GET /api/tasks/{id}/events?after_seq&before_seq&order&limit', ({ params, query }, { userId }) =>
    feeds.page(records.get(userId, params.id).id, query),
  );

  sockets.on('/ws/tasks/{id}', (socket, { userId }, { id }) => {
    // Uses find, not get, because a missing thread must end in a close code that tells the client
    // whether the thread is someone else's or gone.
    const task = records.find(userId, id);
    if (!task) {
      if (records.ownerOf(id)) socket.close(closeCodes.notAllowed, 'This thread belongs to someone else.');
      else socket.close(closeCodes.notFound, 'This thread no longer exists.');
      return;
    }
    // The first data that a client gets: the record, the position of the log's head, and the steps
    // and queued messages that are still open.
    feeds.channel(id).join(socket, {
      task,
      head_seq: feeds.head(id),
      partial_steps: agent.unfinishedSteps(id),
      queued_messages: queue.list(id),
    });
  });

  http.onOwner('POST /_agent threadId scenario', ({ body }) => {
    const threadId = body.need('threadId', isUuid);
    // The caller names no user, so the scenario runs on behalf of the thread's owner.
    const userId = records.ownerOf(threadId);
    if (userId === undefined) throw new GatewayError(404, 'THREAD_NOT_FOUND', 'This thread no longer exists.');
    if (agent.isBusy(userId, threadId)) throw new GatewayError(409, 'AGENT_BUSY', 'The agent is busy in this thread.');
    agent.perform(userId, threadId, findScenario(body.need('scenario', isText)));
  });
}
