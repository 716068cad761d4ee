import type { Gateway } from '../server/gateway';
import { Records } from '../server/records';
import type { Projects } from './projects';

/** A document in which the agent has noted something for later threads. */
export interface MemoryNote {
  path: string;
  project_id: string | null;
  description: string | null;
  tags: readonly string[];
  /** Words that should remind the agent of the note. */
  cues: readonly string[];
  /** Paths of other notes. */
  links: readonly string[];
  /** The whole text, including its front matter. */
  content: string;
  created_at: string;
  updated_at: string;
}

type MemoryNotes = Records<MemoryNote>;

export function serveMemoryNotes(gateway: Gateway, projects: Projects): MemoryNotes {
  const { http } = gateway;
  const records = new Records<MemoryNote>(gateway, {
    name: 'memory-notes',
    id: (note) => note.path,
    missing: ['NOTE_NOT_FOUND', 'This note no longer exists.'],
  });
  projects.onRemove((userId, { id }) => {
    for (const note of records.list(userId)) {
      if (note.project_id === id) records.change(userId, note.path, { project_id: null });
    }
  });

  http.on('GET /api/memory/notes/{path*}', ({ params }, { userId }) => ({ note: records.get(userId, params.path) }));

  return records;
}
