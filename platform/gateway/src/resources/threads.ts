import type { Gateway } from '../frame/gateway';
import { pageOf } from '../frame/pages';
import { Records } from '../frame/records';

export interface Thread {
  id: string;
  status: 'pending' | 'running' | 'suspended' | 'completed' | 'failed' | 'cancelled';
  suspended_reason: string | null;
  title: string | null;
  prompt: string;
  kind: 'interactive' | 'subagent';
  parent_task_id: string | null;
  agent_name: string | null;
  subagent_profile: string | null;
  project_id: string | null;
  workspace_id: string | null;
  model_id: string | null;
  model_auto: boolean;
  enable_thinking: boolean;
  reasoning_effort: string | null;
  reasoning_by_model: Record<string, ReasoningPin>;
  participants: { device_id: string; roles: ('messages' | 'tools')[]; workdir: string | null }[];
  message_count: number;
  archived: boolean;
  delete_after: string | null;
  created_at: string;
  completed_at: string | null;
  last_interaction_at: string;
  updated_at: string;
}

export interface ReasoningPin {
  enable_thinking: boolean;
  reasoning_effort: string | null;
  reasoning_pro: boolean;
}

export function serveThreads({ http, store, users }: Gateway) {
  const threads = new Records<Thread>(store, users, {
    name: 'threads',
    id: (thread) => thread.id,
    missing: ['THREAD_NOT_FOUND', 'This thread no longer exists.'],
    updated: (thread) => ({ type: 'task.updated', task: thread }),
  });

  http.on('GET /api/tasks', ({ query }, { userId }) => {
    const archived = query.get('archived') === 'true';
    const tasks = threads
      .list(userId)
      .filter((thread) => thread.archived === archived)
      .sort((a, b) => b.last_interaction_at.localeCompare(a.last_interaction_at));
    return { tasks: pageOf(tasks, query), total_count: tasks.length };
  });
}
