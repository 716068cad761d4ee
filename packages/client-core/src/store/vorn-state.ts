import type { StoreApi } from 'zustand/vanilla';
import type { AsksSlice } from '../account/asks-slice';
import type { CostsSlice } from '../account/costs-slice';
import type { FeedbackSlice } from '../account/feedback-slice';
import type { SessionSlice } from '../account/session-slice';
import type { UserSettingsSlice } from '../account/user-settings-slice';
import type { AutomationsSlice } from '../automation/automations-slice';
import type { JobsSlice } from '../automation/jobs-slice';
import type { TriggersSlice } from '../automation/triggers-slice';
import type { BriefingSlice } from '../briefing/briefing-slice';
import type { DevicesSlice } from '../devices/devices-slice';
import type { GitSlice } from '../devices/git-slice';
import type { MessagesSlice } from '../feed/messages-slice';
import type { IntegrationsSlice } from '../integrations/integrations-slice';
import type { ReferencesSlice } from '../integrations/references-slice';
import type { NotificationsSlice } from '../notifications/notifications-slice';
import type { ProjectsSlice } from '../projects/projects-slice';
import type { PromptsSlice } from '../prompts/prompts-slice';
import type { MessageQueueSlice } from '../sending/message-queue-slice';
import type { SendSlice } from '../sending/send-slice';
import type { GoalsSlice } from '../threads/goals-slice';
import type { ThreadsSlice } from '../threads/threads-slice';
import type { WorkspaceContentsSlice } from '../workspaces/workspace-contents-slice';
import type { WorkspacesSlice } from '../workspaces/workspaces-slice';
import type { SessionActions } from './session-actions';
import type { StoreContext } from './store-context';

/** What the store tells and does, slice by slice. */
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
