import type { TestClient } from '@vorn/gateway/test-client';
import { numbersIn } from './letters';

interface Event {
  type: string;
  // biome-ignore lint/suspicious/noExplicitAny: whatever the gateway has recorded
  payload: any;
}

export interface LoggedThread {
  id: string;
  title: string;
  /** The user's messages, in order. */
  said: string[];
  /** The messages in the queue. */
  waiting: string[];
  /** The user's answers to the agent's questions. */
  answers: string[];
  /** What is true once the thread's goal is reached. */
  conditions: string[];
  /** How often each tool call was handed to a device, and how often it ended. */
  toolCalls: Map<string, { dispatched: number; completed: number }>;
  /** How many lines the agent wrote to files, by the number of the message that asked for it. */
  notes: Map<number, number>;
}

/** Returns what the gateway knows of all threads, except for subagents'. */
export async function readLog(person: TestClient): Promise<LoggedThread[]> {
  const { tasks } = (await person.call('GET', '/api/tasks')).body as { tasks: { id: string; title: string }[] };
  return Promise.all(
    tasks.map(async ({ id, title }) => {
      const { events } = (await person.call('GET', `/api/tasks/${id}/events?limit=100000`)).body as { events: Event[] };
      return { id, title, waiting: await readQueue(person, id), ...digest(events) };
    }),
  );
}

async function readQueue(person: TestClient, threadId: string): Promise<string[]> {
  const feed = person.connect(`/ws/tasks/${threadId}`);
  const { queued_messages } = await feed.until(({ type }) => type === 'connected');
  feed.close();
  return queued_messages.map(({ text }: { text: string }) => text);
}

function digest(events: readonly Event[]): Omit<LoggedThread, 'id' | 'title' | 'waiting'> {
  const toolCalls: LoggedThread['toolCalls'] = new Map();
  const notes: LoggedThread['notes'] = new Map();
  const contents = new Map<string, string>();
  const said: string[] = [];
  const answers: string[] = [];
  let conditions: string[] = [];
  for (const { type, payload } of events) {
    if (type === 'user.message') said.push(payload.text);
    if (type === 'ask_user.answered') answers.push(...payload.response.answers.flat());
    if (type === 'goal.changed') conditions = payload.success_conditions ?? [];
    if (type === 'agent.tool_calls') {
      for (const { tool_use_id, tool_name, input } of payload.tool_uses) {
        toolCalls.set(tool_use_id, { dispatched: 0, completed: 0 });
        if (tool_name === 'write_file' && input.append) contents.set(tool_use_id, input.content);
      }
    }
    const call = toolCalls.get(payload.tool_use_id);
    if (call && type === 'tool.completed') call.completed++;
    if (call && type === 'tool.dispatched') {
      call.dispatched++;
      const [number] = numbersIn(contents.get(payload.tool_use_id) ?? '');
      if (number !== undefined) notes.set(number, (notes.get(number) ?? 0) + 1);
    }
  }
  return { said, answers, conditions, toolCalls, notes };
}
