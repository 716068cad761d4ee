import { memoryNoteTitle } from '@vorn/gateway-api/memory-notes';
import { basename } from '@vorn/gateway-api/paths';
import type { OpenTarget } from '@vorn/gateway-api/tool-result-metadata';
import { fileRef, type Move, pathAfter } from '../files/resource-ref';

/** What a tab of the side panel shows. */
export type SidePanelContent =
  | { kind: 'job'; jobId: string }
  | { kind: 'subagent'; childId: string }
  | { kind: 'automation'; automationId: string }
  | { kind: 'timer'; triggerId: string }
  | { kind: 'toolTerminal'; threadId: string; toolUseId: string }
  | { kind: 'memoryNote'; path: string }
  | { kind: 'reference'; refKind: string; refKey: string }
  | { kind: 'blob'; blobId: string; name: string; mimeType: string }
  | { kind: 'gitCommit'; deviceId: string; path: string; oid: string }
  | FileContent
  /** A new file being written. */
  | { kind: 'draft'; draftId: string; dir: string; deviceId?: string };

export interface FileContent {
  kind: 'file' | 'directory';
  path: string;
  /** Absent for this machine. */
  deviceId?: string;
}

export interface SidePanelTabEntry {
  content: SidePanelContent;
  label: string;
}

/** Returns the side panel's tab for something that the agent wants to show. */
export function openTabForTarget(target: OpenTarget): SidePanelTabEntry {
  switch (target.surface) {
    case 'blob': {
      const { surface: kind, blobId, name, mimeType } = target;
      return { content: { kind, blobId, name, mimeType }, label: name };
    }
    case 'memoryNote':
      return { content: { kind: target.surface, path: target.path }, label: memoryNoteTitle(target.path) };
    default: {
      const { surface: kind, path, deviceId } = target;
      return { content: { kind, path, ...(deviceId && { deviceId }) }, label: basename(path) || path };
    }
  }
}

/** Returns what a tab shows once a file or folder was moved. Returns the same entry if that changes nothing. */
export function entryAfter<Entry extends SidePanelTabEntry>(move: Move, entry: Entry): Entry {
  const { content } = entry;
  const follow = (path: string, deviceId?: string) => pathAfter(move, fileRef(deviceId, path));
  switch (content.kind) {
    case 'file':
    case 'directory': {
      const path = follow(content.path, content.deviceId);
      return path === null ? entry : { ...entry, content: { ...content, path }, label: basename(path) || path };
    }
    case 'gitCommit': {
      const path = follow(content.path, content.deviceId);
      return path === null ? entry : { ...entry, content: { ...content, path } };
    }
    case 'draft': {
      const dir = follow(content.dir, content.deviceId);
      return dir === null ? entry : { ...entry, content: { ...content, dir } };
    }
    default:
      return entry;
  }
}

/** Whether one tab can show both. */
export function showsSame(a: SidePanelContent, b: SidePanelContent): boolean {
  // Each draft is a file of its own.
  return a.kind !== 'draft' && contentIdentity(a) === contentIdentity(b);
}

/** Returns the same text for contents that can share a tab. A file and a folder with the same path are the same. */
export function contentIdentity(content: SidePanelContent): string {
  return JSON.stringify(identifyingFields(content));
}

function identifyingFields(content: SidePanelContent): readonly (string | undefined)[] {
  switch (content.kind) {
    case 'job':
      return [content.kind, content.jobId];
    case 'subagent':
      return [content.kind, content.childId];
    case 'automation':
      return [content.kind, content.automationId];
    case 'timer':
      return [content.kind, content.triggerId];
    case 'toolTerminal':
      return [content.kind, content.toolUseId];
    case 'memoryNote':
      return [content.kind, content.path];
    case 'reference':
      return [content.kind, content.refKind, content.refKey];
    case 'blob':
      return [content.kind, content.blobId];
    case 'gitCommit':
      return [content.kind, content.deviceId, content.path, content.oid];
    case 'file':
    case 'directory':
      return ['path', content.deviceId, content.path];
    case 'draft':
      return [content.kind, content.draftId];
  }
}
