import { createStore, type StoreApi } from 'zustand/vanilla';
import { createAsksSlice } from '../account/asks-slice';
import { createCostsSlice } from '../account/costs-slice';
import { createFeedbackSlice } from '../account/feedback-slice';
import { createSessionSlice } from '../account/session-slice';
import { createUserSettingsSlice } from '../account/user-settings-slice';
import { createAutomationsSlice } from '../automation/automations-slice';
import { createJobsSlice } from '../automation/jobs-slice';
import { createTriggersSlice } from '../automation/triggers-slice';
import { createBriefingSlice } from '../briefing/briefing-slice';
import { createDevicesSlice } from '../devices/devices-slice';
import { createGitSlice } from '../devices/git-slice';
import { createMessagesSlice } from '../feed/messages-slice';
import { createIntegrationsSlice } from '../integrations/integrations-slice';
import { createReferencesSlice } from '../integrations/references-slice';
import { createNotificationsSlice } from '../notifications/notifications-slice';
import { createProjectsSlice } from '../projects/projects-slice';
import { createPromptsSlice } from '../prompts/prompts-slice';
import { createMessageQueueSlice } from '../sending/message-queue-slice';
import { createSendSlice } from '../sending/send-slice';
import { createGoalsSlice } from '../threads/goals-slice';
import { createThreadsSlice } from '../threads/threads-slice';
import { createWorkspaceContentsSlice } from '../workspaces/workspace-contents-slice';
import { createWorkspacesSlice } from '../workspaces/workspaces-slice';
import { createSessionActions } from './session-actions';
import { createStoreContext, type StorePorts } from './store-context';
import type { VornStoreEventBus } from './store-events';
import type { StoreModules } from './store-modules';
import type { VornState } from './vorn-state';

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
    ...createSessionActions(get, context.clock),
  }));
  return Object.assign(store, { events: context.events });
}
