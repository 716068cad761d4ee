/** The maker's own mark; all other ids name an icon of the outline set. */
export const TAMSEL_SEARCH_ICON_ID = 'tamsel-search';

/** A look into one thread. */
export const THREAD_LOOKUP_ICON_ID = 'audio-waveform';

const MINOR_TOOL_ICONS = new Map([
  ['read_file', 'file-text'],
  ['delete_file', 'trash-2'],
  ['copy_file', 'copy'],
  ['list_files', 'folder-open'],
  ['glob', 'folder-search'],
  ['grep', 'search'],
  ['search_files', 'search'],
  ['sleep', 'moon'],
  ['wait_for_device', 'monitor-smartphone'],
  ['set_workdir', 'folder-cog'],
  ['open', 'panel-right'],
  ['link', 'link'],
  ['list_clients', 'monitor-smartphone'],
  ['list_jobs', 'terminal'],
  ['check_job', 'terminal'],
  ['list_triggers', 'calendar'],
  ['schedule', 'calendar'],
  ['schedule_job', 'calendar-cog'],
  ['cancel_trigger', 'calendar-off'],
  ['spawn_job', 'terminal'],
  ['cancel_job', 'terminal'],
  ['list_blobs', 'sticky-notes'],
  ['read_blob', 'sticky-note'],
  ['copy_blob', 'sticky-note-check'],
  ['create_blob', 'sticky-note-plus'],
  ['spawn_agent', 'workflow'],
  ['message_agent', 'workflow'],
  ['check_agent', 'workflow'],
  ['cancel_agent', 'workflow'],
  ['fast_search', TAMSEL_SEARCH_ICON_ID],
  ['report_back', TAMSEL_SEARCH_ICON_ID],
  ['read_thread', 'audio-waveform'],
  ['list_threads', 'history'],
  ['search_threads', 'search'],
  ['set_goal', 'target'],
  ['escalate', 'flag'],
  ['submit_result', 'send'],
]);

const THREAD_VFS_MINOR_TOOL_ICONS = new Map([
  ['read_file', 'audio-waveform'],
  ['list_files', 'history'],
  ['glob', 'search'],
  ['grep', 'search'],
  ['search_files', 'search'],
]);

export const minorToolIconId = (name: string) => MINOR_TOOL_ICONS.get(name);

/** For file tools on the paths of threads. */
export const threadVfsMinorToolIconId = (name: string) => THREAD_VFS_MINOR_TOOL_ICONS.get(name);
