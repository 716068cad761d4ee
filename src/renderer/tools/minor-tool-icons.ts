/*
 * Picks what stands in front of a tool call's words. The tool's name decides, but a path that
 * belongs to threads is looked up in a table of its own first, and a name that neither table has
 * gets the wrench. Calls about integrations go another way: their arguments yield lower-case names
 * by which a logo can be found.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import {
  AudioWaveform,
  Calendar,
  CalendarCog,
  CalendarOff,
  Copy,
  FileText,
  Flag,
  FolderCog,
  FolderOpen,
  FolderSearch,
  History,
  Link,
  MonitorSmartphone,
  Moon,
  PanelRight,
  Search,
  Send,
  StickyNote,
  StickyNoteCheck,
  StickyNotePlus,
  StickyNotes,
  Target,
  Terminal,
  Trash2,
  Workflow,
  Wrench,
} from 'lucide-react';
import type { ComponentType } from 'react';
import { TamselSearchIcon } from '../brands/tamsel-search-icon';
import { firstText } from './first-text';
import { isThreadScope, isThreadVfsPath } from './thread-history-paths';

/** An icon of the outline set, or one that is drawn like it. */
export type ToolIcon = ComponentType<{ size?: number; strokeWidth?: number; className?: string }>;

/**
 * The tools in INTEGRATION_TOOL_ARGS have no entry here, so minorToolIcon answers with the wrench
 * for them.
 */
const MINOR_TOOL_ICONS = new Map<string, ToolIcon>([
  ['read_file', FileText],
  ['delete_file', Trash2],
  ['copy_file', Copy],
  ['list_files', FolderOpen],
  ['glob', FolderSearch],
  ['grep', Search],
  ['search_files', Search],
  ['sleep', Moon],
  ['wait_for_device', MonitorSmartphone],
  ['set_workdir', FolderCog],
  ['open', PanelRight],
  ['link', Link],
  ['list_clients', MonitorSmartphone],
  ['list_jobs', Terminal],
  ['check_job', Terminal],
  ['list_triggers', Calendar],
  ['schedule', Calendar],
  ['schedule_job', CalendarCog],
  ['cancel_trigger', CalendarOff],
  ['spawn_job', Terminal],
  ['cancel_job', Terminal],
  ['list_blobs', StickyNotes],
  ['read_blob', StickyNote],
  ['copy_blob', StickyNoteCheck],
  ['create_blob', StickyNotePlus],
  ['spawn_agent', Workflow],
  ['message_agent', Workflow],
  ['check_agent', Workflow],
  ['cancel_agent', Workflow],
  ['fast_search', TamselSearchIcon],
  ['report_back', TamselSearchIcon],
  ['read_thread', AudioWaveform],
  ['list_threads', History],
  ['search_threads', Search],
  ['set_goal', Target],
  ['escalate', Flag],
  ['submit_result', Send],
]);

/** Icons of file tools that work on threads. */
const THREAD_VFS_MINOR_TOOL_ICONS = new Map<string, ToolIcon>([
  ['read_file', AudioWaveform],
  ['list_files', History],
  ['glob', Search],
  ['grep', Search],
  ['search_files', Search],
]);

/**
 * For grep on a thread path both tables give the same icon, while read_file changes from a page to
 * a waveform.
 */
export function minorToolIcon({ name, args: { path } }: ToolCallInfo): ToolIcon {
  if (isThreadVfsPath(path)) {
    // Has to run before the lookup, which would give list_files the history icon for every thread
    // path. A path that isThreadScope accepts gets the icon of a thread being read instead.
    if (name === 'list_files' && isThreadScope(path)) return AudioWaveform;
    const icon = THREAD_VFS_MINOR_TOOL_ICONS.get(name);
    if (icon) return icon;
  }
  // Also reached by thread paths whose tool has no thread icon: delete_file keeps its bin there.
  return MINOR_TOOL_ICONS.get(name) ?? Wrench;
}

/** The arguments that name the service whose logo stands in the icon's place. */
const INTEGRATION_TOOL_ARGS = new Map([
  ['connect_integration', ['slug', 'name']],
  ['find_integration', ['query']],
]);

/** Returns what may name the service whose logo stands in the icon's place; undefined for calls with an icon. */
export const namesOfShownLogo = ({ name, args }: ToolCallInfo) =>
  INTEGRATION_TOOL_ARGS.get(name)?.flatMap((key) => firstText(args[key])?.trim().toLowerCase() ?? []);
