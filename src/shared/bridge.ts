/**
 * The contract between a page and the main process. It is written once, in `bridgeMembers`: the object that a page
 * gets as `desktopBridge`, and what the main process handles and sends, are derived from it.
 */

import type { UpdateCohort } from './update-cohorts';

type Signature = (...args: never[]) => unknown;

/** The page asks and the main process answers. */
interface RequestMember<S extends Signature> {
  kind: 'request';
  channel: string;
  /** Never set: it only carries a type, like the two below. */
  signature?: S;
}

/** The page tells and gets no answer. */
interface OneWayMember<S extends Signature> {
  kind: 'one-way';
  channel: string;
  signature?: S;
}

/** The main process tells and the page listens. */
interface EventMember<P> {
  kind: 'event';
  channel: string;
  payload?: P;
}

const request = <S extends Signature>(channel: string): RequestMember<S> => ({ kind: 'request', channel });
const oneWay = <S extends Signature>(channel: string): OneWayMember<S> => ({ kind: 'one-way', channel });
const event = <P = void>(channel: string): EventMember<P> => ({ kind: 'event', channel });

export const bridgeMembers = {
  /** Opens web addresses only; fails when the operating system refuses. */
  openExternal: request<(url: string) => void>('open-external'),
  /** Returns a data URL, like `getLinkImage`. */
  getFavicon: request<(host: string) => string | null>('get-favicon'),
  getLinkImage: request<(url: string) => string | null>('get-link-image'),
  showItemInFolder: request<(path: string) => void>('show-item-in-folder'),
  detectEditors: request<() => DetectedEditor[]>('detect-editors'),
  openInEditor: request<(editorId: string, path: string) => void>('open-in-editor'),
  openInPreview: request<(path: string) => void>('open-in-preview'),
  showOpenDialog: request<(options: OpenDialogOptions) => OpenDialogResult>('show-open-dialog'),
  readFileBytes: request<(path: string) => ReadFileBytesResult>('read-file-bytes'),
  gitDetect: request<(path: string) => GitDetectResult>('git-detect'),
  watchFile: request<(path: string) => void>('watch-file'),
  unwatchFile: request<(path: string) => void>('unwatch-file'),
  /** The listener gets the path that was passed to `watchFile`. */
  onFileChanged: event<string>('file-changed'),
  pkceLogin: request<(baseURL: string) => PkceLoginResult>('pkce-login'),
  cancelPkceLogin: request<() => void>('cancel-pkce-login'),
  getSecureStorageStatus: request<() => SecureStorageStatus>('get-secure-storage-status'),
  getAuthToken: request<() => string | null>('get-auth-token'),
  deleteAuthToken: request<() => void>('delete-auth-token'),
  getHostname: request<() => string>('get-hostname'),
  getDeviceId: request<() => string>('get-device-id'),
  closeWindow: request<() => void>('close-window'),
  /** The user wants to leave the page, which then answers with `answerLeaving`. */
  onLeaving: event<LeaveRequest>('leaving'),
  /** The user stays after all, maybe because of another window. */
  onStaying: event('staying'),
  /** A page that has not called this since its load is left without a question. */
  answerLeaving: oneWay<(answer: LeaveAnswer) => void>('answer-leaving'),
  /** Asks all windows that would be signed out, too. Returns whether the user leaves them all. */
  maySignOut: request<(environment: string) => boolean>('may-sign-out'),
  getOpenAtLogin: request<() => boolean>('get-open-at-login'),
  setOpenAtLogin: request<(enabled: boolean) => void>('set-open-at-login'),
  getKeepRunningInBackground: request<() => boolean>('get-keep-running-in-background'),
  setKeepRunningInBackground: request<(enabled: boolean) => void>('set-keep-running-in-background'),
  onMenuNewThread: event('menu-new-thread'),
  onMenuNewTab: event('menu-new-tab'),
  onMenuCloseTab: event('menu-close-tab'),
  onMenuNavigateBack: event('menu-navigate-back'),
  onMenuNavigateForward: event('menu-navigate-forward'),
  onMenuReportIssue: event('menu-report-issue'),
  onMenuSignOut: event('menu-sign-out'),
  onMenuProjectSwitcherCycle: event('menu-project-switcher-cycle'),
  onMenuProjectSwitcherCycleBack: event('menu-project-switcher-cycle-back'),
  updateTrayState: oneWay<(state: TrayState) => void>('update-tray-state'),
  onTrayAction: event<TrayAction>('tray-action'),
  /**
   * Tells the main process that this page listens to `onTrayAction` and `onSystemNotificationClicked`. Call it after
   * subscribing to both, on every load. Returns earlier tray actions, and has earlier clicks on notifications sent as
   * events.
   */
  takePendingTrayActions: request<() => TrayAction[]>('take-pending-tray-actions'),
  /** Shows nothing while a window of the application has the focus. A thread has one notification at a time. */
  showSystemNotification: oneWay<(notification: SystemNotificationRequest) => void>('show-system-notification'),
  closeSystemNotification: oneWay<(threadId: string) => void>('close-system-notification'),
  onSystemNotificationClicked: event<SystemNotificationClick>('system-notification-clicked'),
  onMenuToggleSettings: event('menu-toggle-settings'),
  onMenuFind: event('menu-find'),
  onMenuFindNext: event('menu-find-next'),
  onMenuFindPrevious: event('menu-find-previous'),
  /** After sleep, a change of the network or `renewConnections`: all connections of the pages are new. */
  onPowerResume: event('power-resume'),
  /** Closes all connections of all pages. Call it when they have died without being closed, and hold up requests. */
  renewConnections: oneWay<() => void>('renew-connections'),
  onMcpOAuthComplete: event<McpOAuthComplete>('mcp-oauth-complete'),
  onBillingReturn: event('billing-return'),
  /** A null token means that nobody is signed in: the tray, notifications and waiting clicks then forget their threads. */
  setToolboxConfig: request<(config: ToolboxConfig) => void>('set-toolbox-config'),
  toolboxInvoke: request<(request: ToolboxInvokeRequest) => ToolboxInvokeOutcome>('toolbox-invoke'),
  toolboxInvokeCancel: oneWay<(requestId: string) => void>('toolbox-invoke-cancel'),
  notifyToolboxNetworkOnline: request<() => void>('toolbox-network-online'),
  /** Raised also when a newer package has replaced the files of the running version. */
  onUpdateDownloaded: event<UpdateVersion>('update-downloaded'),
  /** Returns the version that was downloaded before this page listened to `onUpdateDownloaded`. */
  getDownloadedUpdate: request<() => string | null>('updater-get-downloaded'),
  /** Raised only after `checkForUpdateManual`. Its payload is the running version. */
  onUpdateNotAvailable: event<UpdateVersion>('update-not-available'),
  /** Rejects when the application runs from a checkout. */
  quitAndInstallUpdate: request<() => void>('updater-quit-and-install'),
  /** Rejects in a build that doesn't update itself. */
  checkForUpdate: request<() => void>('updater-check-for-update'),
  checkForUpdateManual: request<() => void>('updater-check-for-update-manual'),
  setUpdateCohort: request<(cohort: UpdateCohort) => void>('updater-set-cohort'),
  saveBugReport: request<(payload: BugReportPayload) => BugReportSaveResult>('bugreport:save'),
  uploadBugReport: request<(report: BugReportUploadRequest) => BugReportUploadResult>('bugreport:upload'),
  transcodeHeic: request<(bytes: Uint8Array) => TranscodeHeicResult>('transcode-heic'),
};

// The arguments and results of the members. They are copied between the processes, so they hold JSON values and byte
// arrays.

export interface LeaveRequest {
  /** `end`: the system ends the application. The page then saves what it can, and asks nobody. */
  way: 'close' | 'reload' | 'quit' | 'restart' | 'signOut' | 'end';
  /** Only windows at this gateway are signed out. Otherwise absent. */
  environment?: string;
}

/**
 * `listens`: the page works, and answers later. `asks`: it is asking the user. The other two are the answer. `stays` may
 * also follow `leaves`, as long as another window is being asked.
 */
export type LeaveAnswer = 'listens' | 'asks' | 'leaves' | 'stays';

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

type Members = typeof bridgeMembers;
type NamesOf<Kind> = { [Name in keyof Members]: Members[Name] extends Kind ? Name : never }[keyof Members];

export type RequestName = NamesOf<{ kind: 'request' }>;
export type OneWayName = NamesOf<{ kind: 'one-way' }>;
export type EventName = NamesOf<{ kind: 'event' }>;

type SignatureOf<Name extends RequestName | OneWayName> = NonNullable<Members[Name]['signature']>;
type PayloadOf<Name extends EventName> = Members[Name] extends EventMember<infer P> ? P : never;

export type RequestArguments<Name extends RequestName | OneWayName> = Parameters<SignatureOf<Name>>;
export type RequestResult<Name extends RequestName> = ReturnType<SignatureOf<Name>>;
/** Empty for an event without payload. */
export type EventArguments<Name extends EventName> = PayloadOf<Name> extends void ? [] : [payload: PayloadOf<Name>];

export type Platform = 'darwin' | 'linux' | 'win32';

type Channels = {
  readonly [Name in keyof Members]: Name extends RequestName
    ? (...args: RequestArguments<Name>) => Promise<RequestResult<Name>>
    : Name extends OneWayName
      ? (...args: RequestArguments<Name>) => void
      : Name extends EventName
        ? /** The result removes this listener. */ (callback: (...args: EventArguments<Name>) => void) => () => void
        : never;
};

/** What a page finds as `desktopBridge`. */
export interface DesktopBridge extends Channels {
  /** The file's path on disk, or empty text when it has none. */
  getPathForFile(file: Blob): Promise<string>;
  readonly platform: Platform;
  /** Without a title bar, only the page can offer to close the window. */
  readonly hasTitleBar: boolean;
  /** Without the module, `toolboxInvoke` answers nothing: this machine is read through the gateway. */
  readonly hasToolboxModule: boolean;
}
