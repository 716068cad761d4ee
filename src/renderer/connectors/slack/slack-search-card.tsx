/*
 * Draws the messages that one Slack search found, as a list card. The query matters twice: it
 * stands in the header, and it goes down to each row, where its words are marked in the text. Each
 * row works out its own link, sender and place from the hit. Failures come from two sources, the
 * state of the call and the error inside its answer.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolError, isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { counted } from '@vorn/client-core/text/counted';
import { SlackLogo } from '../../brands/slack-logo';
import { webLinkProps } from '../../references/open-reference';
import { callArgs } from '../../tools/connector-calls';
import { ConnectorListCard } from '../card/connector-card';
import { parseSearch, type SlackHit, shortStr } from './slack-answers';
import { SlackAvatar } from './slack-avatar';
import { parseSlackError, REQUEST_FAILED, slackErrorMessage } from './slack-errors';
import { SlackText } from './slack-text';
import { slackSearchTime } from './slack-times';

/** Only the beginning of a found message is drawn. Its two lines have room for less than this. */
const HIT_CHARS = 1000;

interface SlackSearchResultsCardProps {
  tc: ToolCallInfo;
  collapsed: boolean;
}

/** The messages that a search found. */
export function SlackSearchResultsCard({ tc, collapsed }: SlackSearchResultsCardProps) {
  const result = parseSearch(tc);
  const hits = result?.hits ?? [];
  const error = parseSlackError(tc);
  // The query in the answer is preferred, and the one in the arguments serves while there is no
  // answer. It ends as text and never as null, which the header would print as a word.
  const query = result?.query || (shortStr(callArgs(tc).query) ?? '');
  const header = () => {
    // Failure is tested first, because a call with an error from Slack has completed and would
    // otherwise be headed as a search with 0 results.
    if (error || isToolError(tc)) return 'Search failed';
    if (isToolRunning(tc)) return query ? `Searching Slack for "${query}"` : 'Searching Slack';
    // With an empty query the second part is empty, too, and only the count remains. For "tide",
    // the count is followed by: for "tide".
    return `${counted(hits.length, 'result')}${query && ` for "${query}"`}`;
  };
  return (
    <ConnectorListCard
      tcs={[tc]}
      collapsed={collapsed}
      icon={<SlackLogo size={13} />}
      header={header()}
      loadingLabel="Searching Slack…"
      errorFallback={REQUEST_FAILED}
      emptyMessage="No messages matched."
      errorOverride={error !== null}
      errorMessage={error && slackErrorMessage(error)}
      rows={hits.map((hit, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: an answer never changes, and may hold one message twice
        <SearchResultRow key={index} hit={hit} query={query} />
      ))}
    />
  );
}

function SearchResultRow({ hit, query }: { hit: SlackHit; query: string }) {
  // Falsy when there is nothing to open. The row then has no handlers, pointer or hover colour,
  // but is drawn all the same.
  const link = webLinkProps(hit.permalink);
  // An empty text hides the place altogether, including the lock.
  const context = contextLabel(hit);
  return (
    <div
      {...link}
      className={`flex gap-2.5 px-3 py-1.5 -outline-offset-2 ${link ? 'duration-hover hover:bg-surface-hover cursor-pointer transition-colors' : ''}`}
    >
      <SlackAvatar name={senderName(hit)} avatarUrl={hit.avatarUrl} px={32} />
      <div className="text-normal text-primary min-w-0 flex-1">
        <p className="text-dim flex items-baseline gap-2 text-[11.5px]">
          <span className="text-normal text-highlight shrink-0 font-semibold">{senderName(hit)}</span>
          {context.text && (
            <span className="min-w-0 truncate">
              {context.locked && <SlackPrivateLock />}
              {context.text}
            </span>
          )}
          <span className="ml-auto shrink-0 tabular-nums">{slackSearchTime(hit.ts)}</span>
        </p>
        <p className="line-clamp-2 wrap-anywhere">
          <SlackText text={hit.text.slice(0, HIT_CHARS)} query={query} />
        </p>
      </div>
    </div>
  );
}

/**
 * Used for the avatar, the heading and the label of a direct message, so the three always agree.
 */
const senderName = ({ username, userId }: SlackHit) => username ?? userId ?? 'Unknown';

/** Where the message stands. */
function contextLabel(hit: SlackHit): { text: string; locked: boolean } {
  // Direct and group messages are settled before channels, so a channel name or private flag on
  // them shows neither that name nor a lock. A direct message from "Tora" gives "Direct Message
  // with Tora".
  if (hit.isIm) return { text: `Direct Message with ${senderName(hit)}`, locked: false };
  if (hit.isMpim) return { text: 'Group message', locked: false };
  // The lock needs a name beside it: a private channel without one gets an empty text and no lock.
  return { text: hit.channelName ?? '', locked: hit.channelName !== null && hit.isPrivate };
}

/**
 * Hidden from screen readers. It is drawn in the colour of the text around it.
 */
const SlackPrivateLock = () => (
  <svg viewBox="0 0 12 12" aria-hidden="true" className="relative top-px mr-1 inline size-[11px] align-baseline">
    <path d="M3.5 5V4a2.5 2.5 0 0 1 5 0v1" fill="none" stroke="currentColor" strokeWidth={1.35} strokeLinecap="round" />
    <rect x={2.35} y={5} width={7.3} height={5.4} rx={1.2} fill="currentColor" />
  </svg>
);
