import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import type { GetAppState } from '../app-state';
import { currentRuntime } from '../session/running-session';

/** Opens a thread in its project, even if the session has not loaded the thread. */
export async function goToThread(threadId: string, getAppState: GetAppState) {
  const runtime = currentRuntime();
  if (!runtime) return;
  const domain = runtime.store.getState;
  const find = async (id: string) => {
    if (!findThreadById(domain(), id)) await domain().fetchThread(id);
    return findThreadById(domain(), id);
  };
  const thread = await find(threadId);
  // A subagent is shown beside the thread that started it.
  const shown = thread?.kind === 'subagent' && thread.parentThreadId ? await find(thread.parentThreadId) : thread;
  if (currentRuntime() !== runtime) return;

  const project = domain().projects.find(({ id }) => id === shown?.projectId) ?? null;
  const { selectedProject, switchProject, openPage } = getAppState();
  if (project?.id !== selectedProject?.id) switchProject(project, shown?.id ?? threadId);
  openPage({ type: 'thread', id: threadId });
}
