import { z } from '@vorn/gateway-api/z';
import type { AppView, TabPage } from '../navigation/pages';
import type { Tab, TabGroup } from '../navigation/tab';
import type { SidePanelContent } from '../side-panel/side-panel-content';
import type { OverviewView, WorkspacePanelTabs } from '../side-panel/side-panel-slice';

// Screens rely on every field of these records: a broken record would stop the window at every start.

/** Requires a shape for each variant: the compiler then reports new variants without one. */
type Shapes<Variants extends Record<Tag, string>, Tag extends string> = {
  [Name in Variants[Tag]]: z.ZodType<Variants & Record<Tag, Name>>;
};

const text = z.string();
const optionalText = text.optional();

const tabPages: Shapes<TabPage, 'type'> = {
  thread: z.object({ type: z.literal('thread'), id: text }),
  newThread: z.object({ type: z.literal('newThread'), workspaceId: optionalText }),
};
const tabPage = z.union(Object.values(tabPages));

const appViews: Shapes<AppView, 'type'> = {
  home: z.object({ type: z.literal('home') }),
  settings: z.object({ type: z.literal('settings'), tab: text }),
  plugins: z.object({ type: z.literal('plugins') }),
  inbox: z.object({ type: z.literal('inbox') }),
  projectSettings: z.object({ type: z.literal('projectSettings'), projectId: optionalText }),
};
export const appView = z.union(Object.values(appViews));

export const tab: z.ZodType<Tab> = z.object({
  id: text,
  page: tabPage,
  historyStack: z.array(tabPage),
  historyIndex: z.int(),
});

export const tabGroup: z.ZodType<TabGroup> = z.object({ tabs: z.array(tab), selectedTabId: text });

const file = { path: text, deviceId: optionalText };
const panelContents: Shapes<SidePanelContent, 'kind'> = {
  job: z.object({ kind: z.literal('job'), jobId: text }),
  subagent: z.object({ kind: z.literal('subagent'), childId: text }),
  automation: z.object({ kind: z.literal('automation'), automationId: text }),
  timer: z.object({ kind: z.literal('timer'), triggerId: text }),
  toolTerminal: z.object({ kind: z.literal('toolTerminal'), threadId: text, toolUseId: text }),
  memoryNote: z.object({ kind: z.literal('memoryNote'), path: text }),
  reference: z.object({ kind: z.literal('reference'), refKind: text, refKey: text }),
  blob: z.object({ kind: z.literal('blob'), blobId: text, name: text, mimeType: text }),
  gitCommit: z.object({ kind: z.literal('gitCommit'), deviceId: text, path: text, oid: text }),
  file: z.object({ kind: z.literal('file'), ...file }),
  directory: z.object({ kind: z.literal('directory'), ...file }),
  draft: z.object({ kind: z.literal('draft'), draftId: text, dir: text, deviceId: optionalText }),
};

const panelEntry = { content: z.union(Object.values(panelContents)), label: text };
const pastEntries = z.array(z.object(panelEntry)).optional();

export const panelTabs: z.ZodType<WorkspacePanelTabs> = z.object({
  tabs: z.array(z.object({ id: text, ...panelEntry, back: pastEntries, forward: pastEntries })),
  activeTabId: text.nullable(),
  nextSeq: z.number(),
  overviewOpen: z.boolean().optional(),
});

const treeRoot = z.object({ deviceId: text.nullable(), path: text });

export const overview: z.ZodType<OverviewView> = z.object({
  topView: z.enum(['files', 'changes', 'history']),
  bottomView: z.enum(['threads', 'jobs', 'automations', 'attachments', 'links', 'debug']),
  bottomCollapsed: z.boolean(),
  treeTargetKey: text.nullable(),
  treeRoot: treeRoot.nullable(),
  treeBack: z.array(treeRoot),
  treeForward: z.array(treeRoot),
  treeRootByDevice: z.record(text, text),
});
