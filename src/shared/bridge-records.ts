/** The records that cross the bridge between a page and the main process, by copy. */

export interface DetectedEditor {
  id: string;
  name: string;
}

export interface OpenDialogOptions {
  message?: string;
  properties: ('openDirectory' | 'createDirectory')[];
}

export interface OpenDialogResult {
  canceled: boolean;
  filePaths: string[];
}

export type ReadFileBytesResult =
  | { ok: true; bytes: Uint8Array<ArrayBuffer>; mimeType: string | null }
  | { ok: false; reason: 'not-a-file' | 'too-large' | 'not-found' | 'error' };

export type TranscodeHeicResult =
  { ok: true; bytes: Uint8Array<ArrayBuffer>; mimeType: 'image/jpeg' } | { ok: false; reason: string };

export interface GitDetectResult {
  isRepo: boolean;
  /** The top of the work tree. */
  root: string | null;
  /** Null also while HEAD is detached. */
  branch: string | null;
  /** The file that changes when the branch does. */
  headPath: string | null;
}

export type PkceLoginResult =
  | { success: true }
  | {
      success: false;
      /** Text for the user. */
      error: string;
      /** The gateway's error code. */
      code?: string;
      cancelled?: true;
    };

/** What an integration's sign-in page reports back; every member is text, empty when the link had none. */
export interface McpOAuthComplete {
  /** "unknown" when the link had none. */
  status: string;
  serverId: string;
  connector: string;
  message: string;
}

export type SecureStorageStatus =
  | { available: true }
  | {
      available: false;
      /** Advice for the user. */
      message: string;
    };

/** The toolbox runs while both members are set. */
export interface ToolboxConfig {
  /** The WebSocket base URL of the gateway. */
  gatewayWsUrl: string | null;
  token: string | null;
}

export interface ToolboxInvokeRequest {
  /** The handle for `toolboxInvokeCancel`. */
  id?: string;
  /** A dotted name such as "fs.read". */
  operation: string;
  version: number;
  /** The folder that the operation runs against. */
  workdir: string;
  input?: unknown;
}

export type ToolboxInvokeOutcome =
  /** The operation's own record, as the toolbox gave it. */
  | { kind: 'result'; result: unknown }
  /** The operation failed. */
  | { kind: 'error'; code: string; message: string }
  /** The operation did not run or did not answer. */
  | { kind: 'failure'; reason: ToolboxInvokeFailureReason; message: string };

export type ToolboxInvokeFailureReason = 'not_allowed' | 'bad_request' | 'load_failed' | 'timeout' | 'no_terminal';

/** Newest thread first. */
export interface TrayState {
  recentThreads: { id: string; title: string }[];
}

export type TrayAction = { type: 'open-thread'; id: string } | { type: 'new-thread' } | { type: 'open-settings' };

export interface SystemNotificationRequest {
  threadId: string;
  title: string;
  body: string;
}

export interface SystemNotificationClick {
  threadId: string;
}

export type UpdateCohort = 'prod' | 'staging';

export interface UpdateVersion {
  version: string;
}

export interface BugReportPayload {
  note: string;
  /** State of the page, merged into the report's metadata. */
  snapshot: Record<string, unknown>;
  rendererLog: string;
  httpLog: string;
  recentErrors: unknown;
  includeScreenshot: boolean;
}

/** No error means that the user closed the dialog. */
export type BugReportSaveResult = { saved: true; path: string } | { saved: false; error?: string };

export interface BugReportUploadRequest {
  payload: BugReportPayload;
  /** The HTTP base URL of the gateway. */
  baseURL: string;
  /** Empty while signed out. */
  authToken: string;
}

export type BugReportUploadResult =
  | { ok: true; identifier: string; url: string }
  | { ok: false; error: string }
  /** The gateway refused; the body may hold its error envelope. */
  | { ok: false; status: number; body: unknown; traceId: string | null };
