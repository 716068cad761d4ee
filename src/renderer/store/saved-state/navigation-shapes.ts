/*
 * Checks saved tabs, tab groups, views and side panel contents with zod schemas before the window
 * uses them. Lists and maps judge their members one at a time through `usable`, so a broken member
 * is dropped and its neighbours stay. A broken required field fails the record around it, and the
 * nearest list or map above then drops that record. If nothing above can drop it, the whole field
 * fails, and `repaired` puts the default in its place.
 */
import { quick } from '@vorn/gateway-api/quick-schema';
import { z } from '@vorn/gateway-api/z';
import type { AppView, TabPage } from '../navigation/pages';
import type { Tab, TabGroup } from '../navigation/tab';
import type { SidePanelContent } from '../side-panel/side-panel-content';
import type { OverviewView, WorkspacePanelTabs } from '../side-panel/side-panel-slice';

// Screens rely on every field of these records: a broken record would stop the window at every start. All other fields
// stay as they are, for the later version that has saved them.

/** Requires a shape for each variant: the compiler then reports new variants without one. */
type Shapes<Variants extends Record<Tag, string>, Tag extends string> = {
  /**
   * The intersection ties a schema to the tag it stands under, so the shape of `thread` can't be
   * entered under `newThread` by mistake.
   */
  [Name in Variants[Tag]]: z.ZodType<Variants & Record<Tag, Name>>;
};

/** A list without the members that can't be used. */
export const listOf = <Member>(member: z.ZodType<Member>): z.ZodType<Member[]> =>
  z.array(z.unknown()).transform((members) => members.flatMap((one) => usable(member, one)));

/** A map without the values that can't be used. */
export const byKey = <Value>(value: z.ZodType<Value>): z.ZodType<Record<string, Value>> =>
  z.record(z.string(), z.unknown()).transform((map) => {
    // `usable` gives an array of one or none, so a failed value takes its key with it: `{ p1:
    // good, w3: 1 }` becomes `{ p1: good }`.
    const entries = Object.entries(map).flatMap(([key, one]) => usable(value, one).map((found) => [key, found]));
    return Object.fromEntries(entries);
  });

/**
 * Answers with an array so that callers can drop failures by `flatMap`. A bare null for failure
 * would be mistaken for a parsed null, which some lists allow.
 */
function usable<Value>(schema: z.ZodType<Value>, value: unknown): Value[] {
  const parsed = quick(schema).safeParse(value);
  return parsed.success ? [parsed.data] : [];
}

const text = z.string();
const optionalText = text.optional();

const tabPages: Shapes<TabPage, 'type'> = {
  thread: z.looseObject({ type: z.literal('thread'), id: text }),
  newThread: z.looseObject({ type: z.literal('newThread'), workspaceId: optionalText }),
};
/**
 * The literal tags differ, so at most one member of the union can match a page.
 */
const tabPage = z.union(Object.values(tabPages));

const appViews: Shapes<AppView, 'type'> = {
  home: z.looseObject({ type: z.literal('home') }),
  settings: z.looseObject({ type: z.literal('settings'), tab: text }),
  plugins: z.looseObject({ type: z.literal('plugins') }),
  inbox: z.looseObject({ type: z.literal('inbox') }),
  projectSettings: z.looseObject({ type: z.literal('projectSettings'), projectId: optionalText }),
};
export const appView = z.union(Object.values(appViews));

/**
 * An unknown type of the current page fails the tab as a whole, while an unusable page in
 * `historyStack` is merely left out of it.
 */
export const tab: z.ZodType<Tab> = z.looseObject({
  id: text,
  page: tabPage,
  historyStack: listOf(tabPage),
  historyIndex: z.int(),
});

/**
 * An empty list of tabs passes, but `tabs: null` is no list and fails the group.
 */
export const tabGroup: z.ZodType<TabGroup> = z.looseObject({ tabs: listOf(tab), selectedTabId: text });

/**
 * Shared by files, directories and open tree positions' look-alikes below; `deviceId` may be
 * missing here, but null is refused.
 */
const file = { path: text, deviceId: optionalText };
const panelContents: Shapes<SidePanelContent, 'kind'> = {
  job: z.looseObject({ kind: z.literal('job'), jobId: text }),
  subagent: z.looseObject({ kind: z.literal('subagent'), childId: text }),
  automation: z.looseObject({ kind: z.literal('automation'), automationId: text }),
  timer: z.looseObject({ kind: z.literal('timer'), triggerId: text }),
  toolTerminal: z.looseObject({ kind: z.literal('toolTerminal'), threadId: text, toolUseId: text }),
  memoryNote: z.looseObject({ kind: z.literal('memoryNote'), path: text }),
  reference: z.looseObject({ kind: z.literal('reference'), refKind: text, refKey: text }),
  blob: z.looseObject({ kind: z.literal('blob'), blobId: text, name: text, mimeType: text }),
  gitCommit: z.looseObject({ kind: z.literal('gitCommit'), deviceId: text, path: text, oid: text }),
  file: z.looseObject({ kind: z.literal('file'), ...file }),
  directory: z.looseObject({ kind: z.literal('directory'), ...file }),
  draft: z.looseObject({ kind: z.literal('draft'), draftId: text, dir: text, deviceId: optionalText }),
};

/** What a later version has saved. This one says that it can't be shown. */
const laterContent = z.looseObject({ kind: text.refine((kind) => !Object.hasOwn(panelContents, kind)) });

/**
 * A tab and its past entries share these fields. `laterContent` takes just the kinds that
 * `panelContents` lacks, so `{ kind: 'file' }` without a path fails everywhere, while `{ kind:
 * 'board', boardId: 'b1' }` passes whole. The cast is needed because later kinds aren't part of
 * `SidePanelContent`.
 */
const panelEntry = {
  content: z.union([
    ...Object.values(panelContents),
    laterContent as z.ZodType<unknown> as z.ZodType<SidePanelContent>,
  ]),
  label: text,
};
const pastEntries = listOf(z.looseObject(panelEntry)).optional();

export const panelTabs: z.ZodType<WorkspacePanelTabs> = z.looseObject({
  tabs: listOf(z.looseObject({ id: text, ...panelEntry, back: pastEntries, forward: pastEntries })),
  activeTabId: text.nullable(),
  nextSeq: z.number(),
  overviewOpen: z.boolean().optional(),
});

const treeRoot = z.looseObject({ deviceId: text.nullable(), path: text });

/**
 * A view name outside these enums fails the whole overview of that workspace, whereas a bad entry
 * in `treeBack` or `treeForward` costs no more than itself.
 */
export const overview: z.ZodType<OverviewView> = z.looseObject({
  topView: z.enum(['files', 'changes', 'history']),
  bottomView: z.enum(['threads', 'jobs', 'automations', 'attachments', 'links', 'debug']),
  bottomCollapsed: z.boolean(),
  treeTargetKey: text.nullable(),
  treeRoot: treeRoot.nullable(),
  treeBack: listOf(treeRoot),
  treeForward: listOf(treeRoot),
  treeRootByDevice: byKey(text),
});
