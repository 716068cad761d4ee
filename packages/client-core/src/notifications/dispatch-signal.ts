/*
 * Routes a parsed signal to the one handler for its type and unwraps the record or id that the
 * handler needs. It keeps no state and calls the handler synchronously, so an error thrown there
 * reaches the caller.
 */
import type { VAutomation } from '@vorn/gateway-api/automations';
import type { VDevice } from '@vorn/gateway-api/devices';
import type { VJob } from '@vorn/gateway-api/jobs';
import type { VProject } from '@vorn/gateway-api/projects';
import type { VThread } from '@vorn/gateway-api/thread';
import type { VTrigger } from '@vorn/gateway-api/triggers';
import type { Workspace } from '@vorn/gateway-api/workspaces';
import type { NotificationSignal, VUserProfile } from './notification-frames';

/**
 * No member is optional, so whoever handles signals has to decide about each type. Updates hand
 * over the whole record, removals just the id.
 */
export interface SignalHandlers {
  deviceUpdated(device: VDevice): void;
  deviceRemoved(deviceId: string): void;
  projectUpdated(project: VProject): void;
  workspaceUpdated(workspace: Workspace): void;
  threadUpdated(thread: VThread): void;
  jobUpdated(job: VJob): void;
  triggerUpdated(trigger: VTrigger): void;
  automationUpdated(automation: VAutomation): void;
  automationRemoved(automationId: string): void;
  profileUpdated(profile: VUserProfile): void;
  acknowledged(): void;
  /**
   * Takes the `prompt_id` that the payload of `notification.ask_received` also carries, so the two
   * can be matched.
   */
  askResolved(promptId: string): void;
  sessionRevoked(): void;
}

export function dispatchSignal(signal: NotificationSignal, handlers: SignalHandlers) {
  switch (signal.type) {
    case 'device.updated':
      return handlers.deviceUpdated(signal.device);
    case 'device.removed':
      return handlers.deviceRemoved(signal.device_id);
    case 'project.updated':
      return handlers.projectUpdated(signal.project);
    case 'workspace.updated':
      return handlers.workspaceUpdated(signal.workspace);
    // The wire says task where the client says thread.
    case 'task.updated':
      return handlers.threadUpdated(signal.task);
    case 'job.updated':
      return handlers.jobUpdated(signal.job);
    case 'trigger.updated':
      return handlers.triggerUpdated(signal.trigger);
    case 'automation.updated':
      return handlers.automationUpdated(signal.automation);
    case 'automation.removed':
      return handlers.automationRemoved(signal.automation_id);
    case 'account.profile_updated':
      return handlers.profileUpdated(signal.profile);
    // The signal's `event_id` and `acknowledged_at` are not passed on, so a handler learns only
    // that something was acknowledged.
    case 'notification.acknowledged':
      return handlers.acknowledged();
    case 'ask.resolved':
      return handlers.askResolved(signal.prompt_id);
    case 'session.revoked':
      return handlers.sessionRevoked();
    default:
      // A signal type added to the union without a case here fails to compile, since `signal` is
      // then no longer `never`.
      return signal satisfies never;
  }
}
