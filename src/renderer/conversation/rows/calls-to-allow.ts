import type { ToolCallIntent } from '@vorn/gateway-api/thread-event-prompts';
import { createContext } from 'react';

/** The calls that a prompt below the transcript asks to allow. They have no row until then. */
export const CallsToAllowContext = createContext<readonly ToolCallIntent[]>([]);
