/** Names the composer that a draft belongs to. */
export type ComposerKey = `thread:${string}` | `newThread:${string}` | 'home';
export type ComposerScope = 'thread' | 'newThread' | 'home';

const CREATE_REASONING_BASE = 'create';

export function makeComposerKey(
  scope: ComposerScope,
  tabId: string | null,
  threadId: string | null = null,
): ComposerKey {
  if (scope === 'home') return 'home';
  return scope === 'thread' ? `thread:${threadId ?? ''}` : `newThread:${tabId ?? ''}`;
}

export function scopeFromComposerKey(key: string): ComposerScope {
  if (key === 'home') return 'home';
  return key.startsWith('thread:') ? 'thread' : 'newThread';
}

/** Null for a composer that starts threads. */
export function threadIdFromComposerKey(key: string) {
  return scopeFromComposerKey(key) === 'thread' ? key.slice('thread:'.length) : null;
}

/** Each thread keeps its own choice of reasoning per model; all composers that create threads share theirs. */
export function reasoningKey(key: string, modelId: string | null) {
  const base = scopeFromComposerKey(key) === 'thread' ? key : CREATE_REASONING_BASE;
  return `${base}::${modelId ?? 'auto'}`;
}

export function isCreateReasoningKey(key: string) {
  return key.startsWith(`${CREATE_REASONING_BASE}::`);
}
