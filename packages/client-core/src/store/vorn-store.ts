import { createStore, type StoreApi } from 'zustand/vanilla';
import { type CostsSlice, createCostsSlice } from '../account/costs-slice';
import { createFeedbackSlice, type FeedbackSlice } from '../account/feedback-slice';
import { createSessionSlice, type SessionSlice } from '../account/session-slice';
import { createUserSettingsSlice, type UserSettingsSlice } from '../account/user-settings-slice';
import { type AutomationsSlice, createAutomationsSlice } from '../automation/automations-slice';
import { createJobsSlice, type JobsSlice } from '../automation/jobs-slice';
import { createTriggersSlice, type TriggersSlice } from '../automation/triggers-slice';
import { type BriefingSlice, createBriefingSlice } from '../briefing/briefing-slice';
import { createDevicesSlice, type DevicesSlice } from '../devices/devices-slice';
import { createGitSlice, type GitSlice } from '../devices/git-slice';
import { createMessagesSlice, type MessagesSlice } from '../feed/messages-slice';
import { createIntegrationsSlice, type IntegrationsSlice } from '../integrations/integrations-slice';
import { createReferencesSlice, type ReferencesSlice } from '../integrations/references-slice';
import { createNotificationsSlice, type NotificationsSlice } from '../notifications/notifications-slice';
import { createProjectsSlice, type ProjectsSlice } from '../projects/projects-slice';
import { type AsksSlice, createAsksSlice } from '../prompts/incoming-asks-slice';
import { createPromptsSlice, type PromptsSlice } from '../prompts/prompts-slice';
import { createMessageQueueSlice, type MessageQueueSlice } from '../sending/message-queue-slice';
import { createSendSlice, type SendSlice } from '../sending/send-slice';
import { createGoalsSlice, type GoalsSlice } from '../threads/goals-slice';
import { createThreadsSlice, type ThreadsSlice } from '../threads/threads-slice';
import { createWorkspaceContentsSlice, type WorkspaceContentsSlice } from '../workspaces/workspace-contents-slice';
import { createWorkspacesSlice, type WorkspacesSlice } from '../workspaces/workspaces-slice';
import { createSessionActions, type SessionActions } from './session-actions';
import { createStoreContext, type StoreContext, type StorePorts } from './store-context';
import type { VornStoreEventBus } from './store-events';
import type { StoreModules } from './store-modules';

/** The store's data and actions, which the slices define. */
export interface VornState
  extends TriggersSlice,
    AsksSlice,
    AutomationsSlice,
    BriefingSlice,
    CostsSlice,
    FeedbackSlice,
    GitSlice,
    GoalsSlice,
    IntegrationsSlice,
    JobsSlice,
    MessageQueueSlice,
    MessagesSlice,
    NotificationsSlice,
    DevicesSlice,
    ProjectsSlice,
    PromptsSlice,
    ReferencesSlice,
    SendSlice,
    ThreadsSlice,
    WorkspacesSlice,
    WorkspaceContentsSlice,
    UserSettingsSlice,
    SessionSlice,
    SessionActions {}

/**
 * One subject's share of the store: its fields, and the actions over it. What the slice keeps for itself (caches,
 * timers, numbers of requests) lives in the constructor's closure, and a `reset…Runtime` action clears it.
 */
export type Slice<Part> = (
  context: StoreContext,
) => (set: StoreApi<VornState>['setState'], get: () => VornState) => Part;

export interface VornStore extends StoreApi<VornState> {
  events: VornStoreEventBus;
}

/** One signed-in session's view of the service. */
export function createVornStore(ports: StorePorts, options: { modules?: Partial<StoreModules> } = {}): VornStore {
  const context = createStoreContext(ports, options.modules);
  const store = createStore<VornState>()((set, get) => ({
    ...createTriggersSlice(context)(set, get),
    ...createAsksSlice(context)(set, get),
    ...createAutomationsSlice(context)(set, get),
    ...createBriefingSlice(context)(set, get),
    ...createCostsSlice(context)(set, get),
    ...createFeedbackSlice(context)(set, get),
    ...createGitSlice(context)(set, get),
    ...createGoalsSlice(context)(set, get),
    ...createIntegrationsSlice(context)(set, get),
    ...createJobsSlice(context)(set, get),
    ...createMessageQueueSlice(context)(set, get),
    ...createMessagesSlice(context)(set, get),
    ...createNotificationsSlice(context)(set, get),
    ...createDevicesSlice(context)(set, get),
    ...createProjectsSlice(context)(set, get),
    ...createPromptsSlice(context)(set, get),
    ...createReferencesSlice(context)(set, get),
    ...createSendSlice(context)(set, get),
    ...createThreadsSlice(context)(set, get),
    ...createWorkspacesSlice(context)(set, get),
    ...createWorkspaceContentsSlice(context)(set, get),
    ...createUserSettingsSlice(context)(set, get),
    ...createSessionSlice(context)(set, get),
    ...createSessionActions(set, get, context),
  }));
  return Object.assign(store, { events: context.events });
}
