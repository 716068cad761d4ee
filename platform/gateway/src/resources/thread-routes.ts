import type { Agent } from '../agent/agent';
import { findScenario } from '../agent/scenarios';
import { isFlag, isText, isUuid } from '../frame/fields';
import type { Gateway } from '../frame/gateway';
import { GatewayError } from '../frame/gateway-error';
import { pageOf } from '../frame/pages';
import { closeCodes } from '../frame/socket';
import type { MessageQueue } from './message-queue';
import { readMessage, readModelSelection } from './messages';
import type { Threads } from './threads';

export function serveThreads(
  { http, sockets }: Gateway,
  { records, feeds }: Threads,
  queue: MessageQueue,
  agent: Agent,
) {
  http.on('GET /api/tasks', ({ query }, { userId }) => {
    const archived = query.get('archived') === 'true';
    const tasks = records
      .list(userId)
      .filter((thread) => thread.archived === archived)
      .sort((a, b) => (a.last_interaction_at < b.last_interaction_at ? 1 : -1));
    return { tasks: pageOf(tasks, query), total_count: tasks.length };
  });

  http.on('POST /api/tasks', ({ body }, { userId, deviceId }) => {
    const id = body.need('id', isUuid);
    const owner = records.ownerOf(id);
    if (owner !== undefined && owner !== userId) throw new GatewayError(409, 'THREAD_EXISTS', 'This id is taken.');
    if (owner === undefined) {
      const message = readMessage(body, deviceId);
      const now = new Date().toISOString();
      records.put(userId, {
        id,
        status: 'pending',
        suspended_reason: null,
        title: body.get('title', isText),
        prompt: message.text,
        kind: 'interactive',
        parent_task_id: null,
        agent_name: null,
        subagent_profile: null,
        project_id: body.get('project_id', isUuid),
        workspace_id: body.get('workspace_id', isUuid),
        model_id: null,
        model_auto: true,
        enable_thinking: false,
        reasoning_effort: null,
        reasoning_by_model: {},
        participants: [{ device_id: deviceId, roles: ['messages', 'tools'], workdir: null }],
        message_count: 0,
        archived: false,
        delete_after: null,
        created_at: now,
        completed_at: null,
        last_interaction_at: now,
        ...readModelSelection(body),
      });
      agent.receive(userId, id, message, false);
    }
    return { task: records.get(userId, id) };
  });

  http.on('GET /api/tasks/{id}', ({ params }, { userId }) => ({
    task: records.get(userId, params.id),
    pending_prompts: [],
  }));

  http.on('PATCH /api/tasks/{id}', ({ params, body }, { userId }) => ({
    task: records.change(userId, params.id, {
      ...(body.has('title') && { title: body.get('title', isText) }),
      ...(body.has('project_id') && { project_id: body.get('project_id', isUuid) }),
    }),
  }));

  http.on('POST /api/tasks/{id}/messages', ({ params: { id }, body }, { userId, deviceId }) => {
    const { reasoning_by_model } = records.get(userId, id);
    const message = readMessage(body, deviceId);
    const choice = readModelSelection(body, reasoning_by_model);
    if (Object.keys(choice).length > 0) records.change(userId, id, choice);
    agent.receive(userId, id, message, body.get('queued', isFlag) ?? false);
  });

  http.on('POST /api/tasks/{id}/cancel', ({ params }, { userId }) => {
    agent.cancel(records.get(userId, params.id).id);
  });

  http.on('GET /api/tasks/{id}/events', ({ params, query }, { userId }) =>
    feeds.page(records.get(userId, params.id).id, query),
  );

  sockets.on('/ws/tasks/{id}', (socket, { userId }, { id }) => {
    const task = records.find(userId, id);
    if (!task) {
      if (records.ownerOf(id)) socket.close(closeCodes.notAllowed, 'This thread belongs to someone else.');
      else socket.close(closeCodes.notFound, 'This thread no longer exists.');
      return;
    }
    feeds.channel(id).join(socket, {
      task,
      head_seq: feeds.head(id),
      partial_steps: agent.unfinishedSteps(id),
      queued_messages: queue.list(id),
    });
  });

  http.onOpen('POST /_agent', ({ body }) => {
    const threadId = body.need('threadId', isUuid);
    const userId = records.ownerOf(threadId);
    if (userId === undefined) throw new GatewayError(404, 'THREAD_NOT_FOUND', 'This thread no longer exists.');
    if (agent.isAtWork(threadId)) throw new GatewayError(409, 'AGENT_BUSY', 'The agent is at work in this thread.');
    agent.perform(userId, threadId, findScenario(body.need('scenario', isText)));
  });
}
