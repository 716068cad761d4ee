/*
 * Runs a window with a session on a test machine and checks what session events and store changes
 * do to toasts, drafts, tabs and the selected project. `emit` plays an event of the first session,
 * `domain` changes that session's store directly, and `app()` reads the window's state afresh at
 * each call. Tests that cross a sign-out call `endSession` and then `startSession`: the window
 * stays, while the new session has a store of its own. Effects that pass through promises are
 * checked after `settled`.
 */
import { USED_UP_NOTICE } from '@vorn/client-core/notifications/account-notices';
import { textsIn } from '@vorn/client-core/prompts/pending-prompt';
import type { VornStoreEvents } from '@vorn/client-core/store/store-events';
import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import type { IncomingAsk } from '@vorn/gateway-api/asks';
import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import type { VDevice } from '@vorn/gateway-api/devices';
import type { VProject } from '@vorn/gateway-api/projects';
import { expect, test, vi } from 'vitest';
import { goToThread } from './navigation/go-to-thread';
import { HOME } from './navigation/pages';
import { endSession, startSession, vornStore } from './session/running-session';
import { openWindowOnMachine, settled } from './sign-in/test-machine';

const project = (id: string): VProject => ({
  id,
  name: id,
  icon: null,
  description: null,
  instructions: null,
  devices: [],
  createdAt: null,
  updatedAt: '2026-01-01T00:00:00Z',
});

function openSession() {
  const window = openWindowOnMachine();
  const { store } = startSession();
  // `emit` is bound because the tests call it on its own. It stays with this session's store even
  // after a later session has started, which lets a test play a late event.
  return { ...window, domain: store, emit: store.events.emit.bind(store.events) };
}

/**
 * `title` becomes the heading of the system notification, and `threadTitle` its body.
 */
const finished: VornStoreEvents['threadFinished'] = {
  threadId: idOf(1),
  title: 'Unread chat',
  threadTitle: 'Garden',
  severity: 'info',
};

test.each([
  [false, false],
  [false, true],
  [true, false],
  [true, true],
])('a finished thread is told of as the settings say: window %s, system %s', (inWindow, inSystem) => {
  const { app, emit, machine } = openSession();
  app().setThreadNotifications(inWindow);
  app().setSystemNotifications(inSystem);
  // The same event comes twice: the window shows one toast for both, while the system is notified
  // each time.
  for (const _ of [1, 2]) emit('threadFinished', finished);
  expect(app().toasts).toHaveLength(inWindow ? 1 : 0);
  const notification = { threadId: idOf(1), title: 'Unread chat', body: 'Garden' };
  expect(machine.notifications).toEqual(inSystem ? [notification, notification] : []);

  // Reading the thread elsewhere has to take its toast away as well.
  emit('threadNotificationsRead', { threadId: idOf(1) });
  expect(app().toasts).toEqual([]);
});

const questions = [{ question: 'Why?', header: null, freetext: true, options: null, multi_select: false }];
/**
 * The prompt's id is the caller's choice, so that a later session can bring back the same
 * question.
 */
const question = (promptId: string) => ({ prompt_id: promptId, tool_use_id: 'ask', content: { questions } });

test('an answer whose question is gone stands behind the draft of its thread, until the question is back', () => {
  const { app, domain, emit } = openSession();
  const threadId = idOf(1);
  const slot = `thread:${threadId}`;
  app().setInputDraft(slot, 'Go on');
  domain.getState().surfaceAskUserPrompt(threadId, question('p1'));
  domain.getState().draftPromptAnswer(threadId, 'Because');
  emit('answerLeftOver', { threadId, text: 'Because' });
  // The answer goes behind the user's own words, with a blank line between them.
  expect(app().inputDraft(slot)).toBe('Go on\n\nBecause');
  emit('promptRestored', { threadId, askUserToolUseId: null });
  // Now that the question holds the answer again, its copy is cut from the end of the draft and
  // `Go on` remains.
  expect(app().inputDraft(slot)).toBe('Go on');
  app().setInputDraft(slot, 'Because of that');
  // The draft still begins with the old answer, but by now it is the user's own text, so a second
  // event must not cut it.
  emit('promptRestored', { threadId, askUserToolUseId: null });
  expect(app().inputDraft(slot)).toBe('Because of that');
});

test('answers that were begun, or refused, when the sign-in ran out are there in the next session', async () => {
  const { app, machine, domain } = openSession();
  // `entries` numbers the texts, so `Because` belongs to thread 0 and `So` to thread 1.
  for (const [number, text] of ['Because', 'So'].entries()) {
    const threadId = idOf(number);
    domain.getState().surfaceAskUserPrompt(threadId, question(`p${number}`));
    domain.getState().draftPromptAnswer(threadId, text);
  }
  let refuse = () => {};
  // The request stays open until the test calls `refuse`, which puts the refusal after the end of
  // the session.
  machine.meanwhile = () => new Promise<void>((refused) => (refuse = refused));
  // Not awaited, since the reply can't come before `refuse` is called further down.
  void domain.getState().respondToAskUser(idOf(1), 'So');
  await settled();
  endSession();
  refuse();
  await settled();
  // Between the sessions the begun answer and the refused one both wait as drafts.
  expect(Object.values(app().inputDrafts)).toEqual(['Because', 'So']);

  const next = startSession().store.getState;
  for (const number of [0, 1]) next().surfaceAskUserPrompt(idOf(number), question(`p${number}`));
  // The returning questions take their texts back. The drafts are empty afterwards, so the texts
  // have moved and aren't there twice.
  expect([...next().pendingPromptsByThread.values()].map(textsIn)).toEqual(['Because', 'So']);
  expect(app().inputDrafts).toEqual({});
});

test('an answer from before the sign-in ran out leaves the edit of a queued message as it was', () => {
  const { app, domain } = openSession();
  const threadId = idOf(1);
  // From here the input of the thread holds the queued message's text, `Go`, and not an ordinary
  // draft.
  app().beginQueuedEdit(threadId, { id: 'queued', text: 'Go', fileIds: [] }, { text: 'Go', files: [] });
  domain.getState().surfaceAskUserPrompt(threadId, question('p1'));
  domain.getState().draftPromptAnswer(threadId, 'Because');
  endSession();
  startSession().store.getState().surfaceAskUserPrompt(threadId, question('p1'));
  // Looked at after the question is back: the edit has neither gained the answer nor lost a part
  // of its own.
  expect(Object.values(app().inputDrafts)).toEqual(['Go']);
});

test('an answer that is refused after the return does not replace what is being written by then', () => {
  const { app, domain, emit } = openSession();
  const threadId = idOf(1);
  endSession();
  const next = startSession().store.getState;
  // The ended session's store gets `So` and the running one `Because`, for the same prompt in the
  // same thread.
  for (const [{ surfaceAskUserPrompt, draftPromptAnswer }, text] of [
    [domain.getState(), 'So'],
    [next(), 'Because'],
  ] as const) {
    surfaceAskUserPrompt(threadId, question('p1'));
    draftPromptAnswer(threadId, text);
  }
  // `emit` belongs to the ended session, so this is its late word that the question stands again.
  emit('promptRestored', { threadId, askUserToolUseId: null });
  next().draftPromptAnswer(threadId, 'Because of');
  // The question keeps what is being written in the running session, and the late `So` goes to the
  // drafts instead of getting lost.
  expect(textsIn(next().pendingPromptsByThread.get(threadId))).toBe('Because of');
  expect(Object.values(app().inputDrafts)).toEqual(['So']);
});

test("what was written for another person's question is told of when that was settled before the return", () => {
  const { app, domain } = openSession();
  const ask = { promptId: 'p1', threadId: idOf(1), toolUseId: 'ask', questions, askerLabel: 'Ada' } as IncomingAsk;
  domain.getState().surfaceIncomingAsk(ask);
  domain.getState().draftPromptAnswer('p1', 'The old');
  endSession();
  const next = startSession().store;
  // The question is still open in the loaded list, so there is nothing to tell yet.
  next.setState({ incomingAsks: [ask], asksLoaded: true });
  expect(app().toasts).toEqual([]);
  // Now it has gone from the list, and with it the place for the answer; the toast hands the text
  // back to the user.
  next.setState({ incomingAsks: [] });
  expect(app().toasts).toMatchObject([{ title: "Ada's question is settled", description: 'You had written: The old' }]);
  // An answer to someone else's question has no thread input of the user's to go to.
  expect(app().inputDrafts).toEqual({});
});

test("another person's question is told of, and what the user has written there when it is settled", () => {
  const { app, emit } = openSession();
  const titles = () => app().toasts.map(({ title }) => title);
  emit('askReceived', { promptId: 'p1', askerLabel: 'Ada', summary: 'Which loom?' });
  expect(titles()).toEqual(["Ada's vorn asked you a question"]);
  emit('answerLeftOver', { threadId: 'p1', text: 'The old', asker: 'Ada' });
  // Three newer toasts must not push out the one that holds the user's text.
  for (const title of ['a', 'b', 'c']) app().addToast({ title, type: 'info' });
  expect(titles()[0]).toBe("Ada's question is settled"); // it has the only copy
  expect(app().toasts[0]?.description).toContain('The old');
  expect(app().inputDrafts).toEqual({});
});

test('a notice leads to its thread, in the project of the thread that it works for', async () => {
  const { app, emit, domain } = openSession();
  // Just the parent names a project. The subagent points to the parent, so the way to the project
  // leads through both threads.
  const parent = testThread(2, 0, { project_id: idOf(9) });
  const subagent = testThread(1, 0, { kind: 'subagent', parent_task_id: parent.id });
  // Stands in for the gateway by adding the requested thread to the store, where the code under
  // test then finds it.
  const fetchThread = vi.fn(async (id: string) => {
    domain.setState(({ threads }) => ({ threads: [...threads, id === parent.id ? parent : subagent] }));
  });
  domain.setState({ projects: [project(idOf(9))], fetchThread });
  app().setThreadNotifications(true);
  emit('threadFinished', finished);
  // The spy sits on the current state object. Zustand copies the fields of that object into later
  // states, so the spy is still in place after the project has been switched.
  const openPage = vi.spyOn(app(), 'openPage');
  app().toasts[0]?.actions?.[0]?.onClick();
  await settled();
  // The subagent has to be read first, because its record is what names the parent. Later reads
  // are left out of the comparison.
  expect(fetchThread.mock.calls.slice(0, 2)).toEqual([[subagent.id], [parent.id]]);
  expect(app().selectedProject?.id).toBe(idOf(9));
  expect(openPage).toHaveBeenCalledWith({ type: 'thread', id: subagent.id });
});

test('a notice from a session that ends on the way leads nowhere', async () => {
  const { app, emit, domain } = openSession();
  // The session ends while the click's handler is waiting for the thread.
  domain.setState({ fetchThread: async () => endSession() });
  app().setThreadNotifications(true);
  emit('threadFinished', finished);
  const openPage = vi.spyOn(app(), 'openPage');
  app().toasts[0]?.actions?.[0]?.onClick();
  await settled();
  // The handler has to notice the end after its wait; otherwise it would open a page for a session
  // that is over.
  expect(openPage).not.toHaveBeenCalled();
});

test('the selected project follows its record; when it is deleted, its tabs stay in view', () => {
  const { store, domain, app } = openSession();
  // Thread 1 gets its tab outside any project and thread 2 in the garden, so the two tabs are in
  // different groups.
  app().switchProject(null);
  app().openNewTab({ type: 'thread', id: idOf(1) });
  app().switchProject(project('garden'));
  app().openNewTab({ type: 'thread', id: idOf(2) });
  const renamed = { ...project('garden'), name: 'Orchard' };
  domain.setState({ projects: [renamed] });
  // `toBe` asks for the very object from the list, as a copy would miss later changes to the
  // record.
  expect(store.getState().selectedProject).toBe(renamed);
  domain.setState({ projects: [] });
  expect(store.getState().selectedProject).toBeNull();
  // The deleted project's tab joins the one that was open without a project, behind it, and stays
  // selected.
  expect(app().tabs.map(({ page }) => page)).toEqual([1, 2].map((number) => ({ type: 'thread', id: idOf(number) })));
  expect(app().currentTabPage()).toEqual({ type: 'thread', id: idOf(2) });
  app().switchProject(null);
  // Switching to no project once more must not add the tabs a second time.
  expect(app().tabs).toHaveLength(2);
});

test('what was written for a new thread is at hand also after its project was deleted from another one', () => {
  const { domain, app } = openSession();
  domain.setState({ projects: [project('garden'), project('pond')] });
  app().switchProject(project('pond'));
  const { selectedTabId } = app();
  // The draft hangs on the id of the pond's tab, so it can be reached only as long as that tab
  // exists.
  app().setInputDraft(makeComposerKey('newThread', selectedTabId), 'Dear');
  app().switchProject(project('garden'));
  // The pond is deleted while the garden is in view: the garden stays selected, and the pond's tab
  // moves to the group without a project.
  domain.setState({ projects: [project('garden')] });
  expect(app()).toMatchObject({ selectedProject: project('garden'), activeTabGroupKey: 'garden' });
  app().switchProject(null);
  expect(app().tabs.map(({ id }) => id)).toContain(selectedTabId);
});

test.each([
  { workspaceScopedTabs: false, activeTabGroupKey: 'garden' },
  { workspaceScopedTabs: true, lastProjectId: 'garden' },
])('the project of the tabs is selected once it is known: %o', (kept) => {
  const { store, domain } = openSession();
  // These are fields that a restart restores, set before any project is known. With tabs by
  // workspace `lastProjectId` decides, otherwise the key of the tab group.
  store.setState({ ...kept, initialDataLoaded: true });
  domain.setState({ projects: [project('garden')] });
  expect(store.getState().selectedProject).toEqual(project('garden'));
});

test('a notice about the account takes the place of the one before', () => {
  const { app, emit } = openSession();
  for (const title of ['80 % used', '90 % used']) {
    // The shared `dedupeKey` makes the second notice replace the first, so `90 % used` stands
    // alone for the quota.
    emit('accountNoticed', { severity: 'warning', title, dedupeKey: 'quota', action: 'viewPlan', sticky: true });
  }
  // Without a key a notice is added beside the others.
  emit('accountNoticed', { severity: 'info', title: 'Welcome' });
  expect(app().toasts).toMatchObject([{ title: '90 % used', sticky: true }, { title: 'Welcome' }]);
  // The action `viewPlan` has become a button that leads to the plan in the settings.
  app().toasts[0]?.actions?.[0]?.onClick();
  expect(app().appView).toEqual({ type: 'settings', tab: 'plan' });
});

test('the notice of a plan that is used up goes once a part of it is free again', () => {
  const { app, domain, emit } = openSession();
  // `standard` is used up throughout, so just `premium` changes between the two steps.
  const quota = (usagePct: number) => ({
    usageQuota: { periodStart: '', periodEnd: '', premium: { usagePct }, standard: { usagePct: 100 }, promo: null },
  });
  emit('accountNoticed', { severity: 'error', title: 'Used up', dedupeKey: USED_UP_NOTICE, sticky: true });
  domain.setState(quota(100));
  expect(app().toasts).toHaveLength(1);
  // One free part is enough: premium at 0 takes the notice away although standard is still at 100.
  domain.setState(quota(0));
  expect(app().toasts).toEqual([]);
});

test('once a device is back, views of repositories read them again', () => {
  const { app, domain } = openSession();
  const device = { deviceId: 'd' } as VDevice;
  // The target's key joins device id and path with a zero character. Its changes are known to be
  // unavailable because the device is offline.
  domain.setState({
    devices: [{ ...device, isOnline: false }],
    gitChangesByTarget: new Map([['d\0/a', { kind: 'unavailable', reason: 'offline' }]]),
  });
  expect(app().gitRefreshSeqByTarget).toEqual({});
  domain.setState({ devices: [{ ...device, isOnline: true }] });
  // The raised number tells the views of this target to read again; it rises on the change from
  // offline to online.
  expect(app().gitRefreshSeqByTarget).toEqual({ 'd\0/a': 1 });
});

test('a thread is read when it comes into view, or the user back to the window, in the running session alone', () => {
  const { store, domain, focus, emit } = openSession();
  const acknowledge = vi.fn(async () => {});
  domain.setState({ acknowledgeThreadNotifications: acknowledge });
  // The thread is current but the home page lies over it, so coming back to the window reads
  // nothing.
  store.setState({ currentThreadId: idOf(1), appView: HOME });
  focus();
  expect(acknowledge).not.toHaveBeenCalled();
  // An expanded side panel covers the thread just as a page does.
  store.setState({ appView: null, sidePanelOpen: true, sidePanelExpanded: true });
  focus();
  expect(acknowledge).not.toHaveBeenCalled();
  // Uncovering the thread is enough to read it, without a new focus.
  store.setState({ sidePanelExpanded: false });
  expect(acknowledge.mock.calls).toEqual([[idOf(1)]]);
  focus();
  expect(acknowledge).toHaveBeenCalledTimes(2);

  // After the end neither a focus nor an event of the old session may have an effect, hence still
  // two calls and no toast.
  endSession();
  focus();
  emit('opFailed', { op: 'archiveThread', message: 'Failed', error: null });
  expect(acknowledge).toHaveBeenCalledTimes(2);
  expect(store.getState().toasts).toEqual([]);
});

test.each([false, true])(
  'on the way to a thread, no other one comes into view (tabs by workspace: %s)',
  async (isOn) => {
    const { app, domain } = openSession();
    // Both threads share a project and a workspace, so their tabs are in the same group in either
    // mode.
    const place = { project_id: idOf(9), workspace_id: idOf(8) };
    const [first, second] = [testThread(1, 0, place), testThread(2, 0, place)];
    const acknowledge = vi.fn(async () => {});
    const openThread = vi.fn(async () => {});
    domain.setState({ projects: [project(idOf(9))], threads: [first, second] });
    app().setWorkspaceScopedTabs(isOn);
    // Visits both threads before the mocks are set, so that their tabs exist and these visits
    // aren't counted.
    for (const { id } of [first, second]) await goToThread(id, app);
    domain.setState({ acknowledgeThreadNotifications: acknowledge, openThread });

    app().openPage(HOME);
    await goToThread(first.id, app);
    app().switchProject(null);
    const { tabs } = app();
    // The way back leads through the project, where the first thread was in view last. If it
    // appeared for a moment, it would be acknowledged and opened a second time, and the exact
    // lists of calls below would show it.
    await goToThread(second.id, app);
    expect(acknowledge.mock.calls).toEqual([[first.id], [second.id]]);
    expect(openThread.mock.calls).toEqual([[first.id], [second.id]]);
    app().navigateBack();
    // One step back restores the tabs from before the jump, so the change of project and the new
    // page count as a single step.
    expect(app().tabs).toEqual(tabs);
  },
);

test.each([
  ['sessionRevoked', {}],
  ['notificationAuthClosed', { kind: 'expired' }],
] as const)('the gateway ends the sign-in, and drafts wait for the return: %s %j', async (name, payload) => {
  const { app, store, emit } = openSession();
  store.setState({ isAuthenticated: true });
  app().setInputDraft('home', 'Dear');
  emit(name, payload);
  await settled();
  // The draft stays in the window's state although the session is gone.
  expect(app()).toMatchObject({ isAuthenticated: false, inputDrafts: { home: 'Dear' } });
  // Without a running session there is no store to hand out, and asking for one throws.
  expect(vornStore).toThrow();
});
