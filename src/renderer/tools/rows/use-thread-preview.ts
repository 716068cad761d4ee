/*
 * Loads the opening texts of a thread on demand and keeps them as long as the session object
 * lives. The hook reads title and time from the store at each render, but takes the texts from a
 * cache keyed by session and then by thread. A load writes to that cache first and then sets state
 * merely to cause a render, so the cache is what the hook returns.
 */
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { parseThreadEvent } from '@vorn/gateway-api/thread-events';
import { threads } from '@vorn/gateway-api/threads';
import { useEffect, useState } from 'react';
import type { SessionRuntime } from '../../store/session/session-runtime';
import { useSessionRuntime, useVornStore } from '../../store/session/session-scope';

/** How a thread began. Either text may be empty. */
export interface ThreadPreview {
  userMessage: string;
  agentResponse: string;
}

const EVENT_SCAN_LIMIT = 100;

/** The previews of each session, by thread. They end with the session, since they are its user's. */
const previews = new WeakMap<SessionRuntime, Map<string, ThreadPreview>>();

/** Returns a thread's title and beginning. The beginning is loaded only when it is wanted, and only once. */
export function useThreadPreview(threadId: string, isWanted: boolean) {
  const runtime = useSessionRuntime();
  const thread = useVornStore((state) => findThreadById(state, threadId));
  const known = previews.get(runtime) ?? new Map<string, ThreadPreview>();
  previews.set(runtime, known);
  const [, setLoaded] = useState<ThreadPreview>();
  useEffect(() => {
    // A read that failed leaves no entry, so it is tried again when the effect next runs.
    if (!isWanted || known.has(threadId)) return;
    let isShown = true;
    void readPreview(runtime, threadId).then(
      (preview) => {
        // Kept even if the component has gone meanwhile, so that the next one to ask finds it.
        known.set(threadId, preview);
        if (isShown) setLoaded(preview);
      },
      (error) => console.warn(`[thread-preview] ${threadId} could not be read:`, error),
    );
    return () => {
      isShown = false;
    };
  }, [runtime, known, threadId, isWanted]);
  return { title: thread?.title ?? null, updatedAt: thread?.updatedAt ?? null, convo: known.get(threadId) ?? null };
}

async function readPreview({ http }: SessionRuntime, threadId: string): Promise<ThreadPreview> {
  const { events } = await threads.listEvents(http, threadId, { order: 'asc', limit: EVENT_SCAN_LIMIT });
  const preview = { userMessage: '', agentResponse: '' };
  for (const value of events ?? []) {
    const event = parseThreadEvent(value);
    // `||=` takes the first text that isn't empty: a blank message is passed over, and a later one
    // can still fill its place.
    if (event?.type === 'user.message') preview.userMessage ||= withoutTask(event.payload.text ?? '');
    if (event?.type === 'agent.message') preview.agentResponse ||= (event.payload.text ?? '').trim();
    if (preview.userMessage && preview.agentResponse) break;
  }
  return preview;
}

/**
 * "Task: mend it" becomes "mend it". The word is cut only at the very start.
 */
const withoutTask = (text: string) => text.replace(/^Task:\s*/, '').trim();
