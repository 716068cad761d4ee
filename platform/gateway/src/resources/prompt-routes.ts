/*
 * Serves the ways in which a prompt gets closed: the addressee answers it, the asker withdraws it,
 * or an agent of the addressee answers in a delegated thread. All three end in `settle`, which
 * updates the prompt and then hands the answer to the agent. Users also find here the open
 * questions that other people's agents ask them.
 */
import type { Agent } from '../agent/agent';
import { type Answer, answerQuestions, readAnswer } from '../agent/prompt-answers';
import { byUser, type Provenance } from '../server/feeds';
import { Fields, isFlag, isObject, isUuid } from '../server/fields';
import type { Gateway } from '../server/gateway';
import { GatewayError } from '../server/gateway-error';
import { pageOf } from '../server/pages';
import { nameOf } from './people';
import type { Prompt, Prompts } from './prompts';
import type { Workspaces } from './workspaces';

/** Long enough for the user to see the agent at work. */
const THINKING_SECONDS = 2;

export function servePrompts({ http, newId }: Gateway, prompts: Prompts, workspaces: Workspaces, agent: Agent) {
  function settle(prompt: Prompt, { record, answer }: Answer, provenance: Provenance) {
    // The answer is logged and the prompt closed before the agent receives it, so the log holds
    // the answer ahead of anything the agent does next. `record` is the form for the log, and
    // `answer` the one for the agent.
    prompts.settle(prompt, record, provenance);
    agent.takeAnswer(prompt, answer);
  }

  // The path names the thread that asks, even if another person answers.
  http.on('POST /api/tasks/{id}/prompts prompt_id response cancel', ({ params, body }, { userId, deviceId }) => {
    const prompt = prompts.need(params.id, body.need('prompt_id', isUuid), 'addressee_id', userId);
    const response = new Fields(body.need('response', isObject), ['action', 'answers', 'status']);
    const answer = readAnswer(prompt.request, response, body.get('cancel', isFlag) ?? false);
    settle(prompt, answer, byUser(deviceId));
  });

  http.on('POST /api/tasks/{id}/prompts/{promptId}/withdraw', ({ params }, { userId, deviceId }) => {
    // Withdrawing is up to the asker, whereas answering above is up to the addressee.
    const prompt = prompts.need(params.id, params.promptId, 'asker_id', userId);
    if (prompt.request.kind !== 'ask_user') {
      throw new GatewayError(409, 'INVALID_REQUEST', 'Only questions can be withdrawn.');
    }
    // A withdrawn question is settled with no answers, so the agent that asked still hears of it.
    settle(prompt, answerQuestions([]), byUser(deviceId));
  });

  http.on('GET /api/asks?limit', ({ query }, { userId }) => {
    const asks = prompts.inboxOf(userId).map(({ request, ...ask }) => ({
      prompt_id: request.prompt_id,
      task_id: ask.task_id,
      tool_use_id: request.payload.tool_use_id,
      asker_label: nameOf(ask.asker_id),
      content: request.payload.content,
      requested_at: ask.requested_at,
      delegate_task_id: ask.delegate_task_id,
    }));
    return { asks: pageOf(asks, query) };
  });

  http.on('POST /api/asks/{id}/delegate', ({ params: { id } }, { userId, deviceId }) => {
    const ask = prompts.inboxOf(userId).find(({ request }) => request.prompt_id === id);
    if (!ask) throw new GatewayError(404, 'PROMPT_NOT_FOUND', 'This question was answered or withdrawn.');
    // A repeated request returns the same thread. If that thread was removed, the field is null
    // again and a new one is begun.
    if (ask.delegate_task_id) return { task_id: ask.delegate_task_id };
    const { questions } = ask.request.payload.content;
    const text = [`${nameOf(ask.asker_id)} asks:`, ...questions.map(({ question }) => `- ${question}`)].join('\n');
    const task_id = workspaces.beginThread(userId, deviceId, {
      id: newId(),
      title: `A question from ${nameOf(ask.asker_id)}`,
      prompt: text,
    }).id;
    // Prompts are stored under the asker, not under the user who delegates.
    prompts.records.change(ask.asker_id, id, { delegate_task_id: task_id });
    const message = { id: newId(), text, attachments: [], images: [], sender_device_id: deviceId };
    // This isn't awaited, so the response carries the thread's id while the agent is still at
    // work.
    agent.answer(userId, task_id, message, async (conversation) => {
      await conversation.say(`Let me think about what ${nameOf(ask.asker_id)} needs to know.`);
      await conversation.rest(THINKING_SECONDS);
      // Looks the question up anew on each call, since the user may answer or the asker withdraw
      // it during the pauses.
      const isOpen = () => prompts.inboxOf(userId).some(({ request }) => request.prompt_id === id);
      if (!isOpen()) return conversation.say('Nobody waits for an answer any more.');
      // Takes the first option of each question, or the fixed sentence if a question has no
      // options.
      const answers = questions.map(({ options }) => options?.[0]?.label ?? 'Whatever you think is best.');
      await conversation.say(`I answer for you: ${answers.join(', ')}`);
      // Speaking takes time too, so a second check keeps a question that was closed meanwhile from
      // being settled twice.
      if (isOpen()) settle(ask, answerQuestions(answers), { actor: 'agent' });
    });
    return { task_id };
  });
}
