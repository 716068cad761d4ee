/*
 * Gives the card of a tool its icon and its body, found by the name of the tool. Tools that look
 * alike share one object, so a change to `terminal` reaches all three commands that use it.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { FilePen, MessageCircle, Terminal } from 'lucide-react';
import type { ComponentType } from 'react';
import type { ToolIcon } from '../minor-tool-icons';
import { AskUserContent } from './ask-user-content';
import { BashTerminal } from './bash-terminal';
import { EditContent } from './edit-content';

/** How the card of a tool is filled. */
export interface ToolRenderer {
  Icon: ToolIcon;
  Content: ComponentType<{ tc: ToolCallInfo }>;
}

const terminal: ToolRenderer = { Icon: Terminal, Content: BashTerminal };
const file: ToolRenderer = { Icon: FilePen, Content: EditContent };

/** The icon and content of each tool that has a card. */
const IMPORTANT_RENDERERS: ReadonlyMap<string, ToolRenderer> = new Map([
  ['bash', terminal],
  ['execute_command', terminal],
  ['spawn_job', terminal],
  ['edit_file', file],
  ['write_file', file],
  ['ask_user', { Icon: MessageCircle, Content: AskUserContent }],
]);

/**
 * Null means that the tool has no card. ToolCallCollapsible and the samples both throw when an
 * important tool gets null here.
 */
export const importantRenderer = (toolName: string) => IMPORTANT_RENDERERS.get(toolName) ?? null;
