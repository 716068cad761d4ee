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
