/*
 * Draws the profile of one Slack user from a single tool call. The call is read for a profile and
 * for Slack's own error, and the two results set the header and what the detail card receives. The
 * body exists only when a profile was parsed, and it leaves out the parts for which the profile
 * has no value. Links into Slack are built here from the ids of the workspace and the person.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolError, isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { Clock, Headphones, type LucideIcon, Mail, MessageCircle } from 'lucide-react';
import type { ReactNode } from 'react';
import { SlackLogo } from '../../brands/slack-logo';
import { Button } from '../../components/ui/controls/button';
import { openUrl } from '../../components/ui/open-url';
import { ConnectorDetailCard } from '../card/connector-card';
import { parseUserProfile, type SlackProfile } from './slack-answers';
import { SlackAvatar } from './slack-avatar';
import { parseSlackError, REQUEST_FAILED, slackErrorMessage } from './slack-errors';
import { localTimeIn } from './slack-times';

interface SlackUserProfileCardProps {
  tc: ToolCallInfo;
  collapsed: boolean;
}

/** The person whom the agent looked up. */
export function SlackUserProfileCard({ tc, collapsed }: SlackUserProfileCardProps) {
  const user = parseUserProfile(tc);
  const error = parseSlackError(tc);
  const verb = isToolRunning(tc) ? 'Loading' : 'Loaded';
  // Slack can report an error in a call that completed, which `isToolError` alone need not show.
  // Hence the card is also told of it through `errorOverride`.
  const isFailed = error !== null || isToolError(tc);
  // The header prefers the display name: with "Tora" and "tora.l" it reads "Loaded Tora". Without
  // a profile it reads "Loaded profile".
  return (
    <ConnectorDetailCard
      tc={tc}
      collapsed={collapsed}
      icon={<SlackLogo size={13} />}
      header={isFailed ? 'Profile failed' : `${verb} ${user?.displayName ?? user?.name ?? 'profile'}`}
      loadingLabel="Querying Slack…"
      errorFallback={REQUEST_FAILED}
      emptyMessage="Profile unavailable — the user may not exist or be inaccessible."
      errorOverride={error !== null}
      errorMessage={error && slackErrorMessage(error)}
    >
      {user && <ProfileBody user={user} />}
    </ConnectorDetailCard>
  );
}

function ProfileBody({ user }: { user: SlackProfile }) {
  const { name, avatarUrl, title, isBot, statusText, presence, timezone, email } = user;
  // Worked out when the body is drawn. No timer here renews it, so the time stands still until the
  // next render.
  const localTime = localTimeIn(timezone);
  // Null for a bot, which hides both buttons below.
  const address = isBot ? null : profileAddress(user);
  // The status text wins over the presence, though the dot still shows the presence beside it.
  // That line is drawn only if one of the two is set, so the 'away' in its lookup satisfies the
  // type and is never what decides the text.
  return (
    <div className="p-3">
      <div className="flex gap-3">
        <SlackAvatar name={name} avatarUrl={avatarUrl} px={72} />
        <div className="text-normal text-muted min-w-0 flex-1">
          <p className="flex items-center gap-2">
            <span className="text-large text-highlight truncate font-semibold">{name}</span>
            {isBot && (
              <span className="bg-surface-pressed text-highlight text-tiny rounded-small px-1 font-semibold uppercase">
                App
              </span>
            )}
          </p>
          {(title || isBot) && <p className="truncate">{title ?? 'Slack app'}</p>}
          {(statusText || presence) && (
            <Line icon={presence && <PresenceDot presence={presence} />}>
              {statusText ?? PRESENCE[presence ?? 'away']}
            </Line>
          )}
          {localTime && <Line icon={<Clock size={13} />}>{localTime} local time</Line>}
        </div>
      </div>
      {address && (
        <div className="flex gap-2 pt-3">
          <ActionButton icon={MessageCircle} label="Message" onClick={() => openUrl(address)} />
          <ActionButton icon={Headphones} label="Huddle" onClick={() => openUrl(address)} />
        </div>
      )}
      {email && (
        <div className="border-line-faint mt-3 border-t pt-3">
          <p className="text-tiny text-faint pb-2 font-medium uppercase">Contact information</p>
          <div className="flex items-center gap-2.5">
            <span className="bg-surface-pressed text-muted rounded-medium flex size-8 shrink-0 items-center justify-center">
              <Mail size={15} />
            </span>
            <span className="min-w-0">
              <span className="text-small text-faint block">Email Address</span>
              <span className="text-normal text-highlight block truncate">{email}</span>
            </span>
          </div>
        </div>
      )}
    </div>
  );
}

/**
 * The icon's column keeps its width even when there is no icon, so a status without a dot still
 * lines up with the local time below it.
 */
const Line = ({ icon, children }: { icon: ReactNode; children: ReactNode }) => (
  <p className="flex items-center gap-1.5 tabular-nums">
    <span className="flex w-3.5 shrink-0 justify-center">{icon}</span>
    <span className="truncate">{children}</span>
  </p>
);

/**
 * Serves both as visible text, when there is no status text, and as the dot's label. A new
 * presence needs an entry here.
 */
const PRESENCE = { active: 'Active', away: 'Away' };

/**
 * The span is empty and differs only in colour, so the role and the label are what a screen reader
 * has to go by.
 */
const PresenceDot = ({ presence }: { presence: 'active' | 'away' }) => (
  <span
    role="img"
    aria-label={PRESENCE[presence]}
    className={`size-2 rounded-full ${presence === 'active' ? 'bg-success' : 'bg-current opacity-50'}`}
  />
);

const ActionButton = ({ icon, label, onClick }: { icon: LucideIcon; label: string; onClick: () => void }) => (
  <Button icon={icon} onClick={onClick} className="[&>svg]:text-muted flex-1 [&>svg]:size-3.5">
    {label}
  </Button>
);

/** Returns the address of the person's page in Slack's web client. */
function profileAddress({ teamId, id }: SlackProfile): string | null {
  // `encodeURIComponent` throws on half a surrogate pair. `toWellFormed` replaces such halves
  // first, so an odd id cannot break the drawing of the card. The encoding also keeps a "/" in an
  // id from adding a step to the path.
  const part = (value: string) => encodeURIComponent(value.toWellFormed());
  // Without a workspace there is no address, and null is returned.
  return teamId && `${__SLACK_SITE__}/client/${part(teamId)}/${part(id)}`;
}
