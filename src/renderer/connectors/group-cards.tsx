import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import type { ReactNode } from 'react';

type GroupCard = (tcs: readonly ToolCallInfo[], collapsed: boolean) => ReactNode;

/** What connected services answered, by the id of the rule that groups the calls. */
export const GROUP_CARDS: ReadonlyMap<string, GroupCard> = new Map<string, GroupCard>([]);
