/*
 * Draws the messages that one tool call read, inside a collapsible card. The call is parsed twice,
 * once for the body and once in the header's text, and Slack's own error is read from it
 * separately. Each message goes to its row together with the one before it, which decides whether
 * a day divider is put above it and how tightly it is set. Order therefore matters: the rows rely
 * on the messages standing in the order of the answer.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolError, isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { counted } from '@vorn/client-core/text/counted';
import { ChevronDown } from 'lucide-react';
import { SlackLogo } from '../../brands/slack-logo';
import { LoadingRow, useHeldLoading } from '../../components/ui/motion/loading';
import { callArgs } from '../../tools/connector-calls';
import { CardScrollRegion, CollapsibleCard, EmptyRow, ToolErrorBody } from '../card/connector-card';
import { GrowingRows } from '../card/growing-rows';
import { parseMessageSegment, type SlackMessage, type SlackReaction, str } from './slack-answers';
import { SlackAvatar } from './slack-avatar';
import { emojiFor } from './slack-emoji';
import { parseSlackError, REQUEST_FAILED, slackErrorMessage } from './slack-errors';
import { SlackFilePreview } from './slack-file-preview';
import { SlackMessageText } from './slack-text';
import { slackDayLabel, slackMessageTime } from './slack-times';

interface SlackMessageSegmentCardProps {
  tc: ToolCallInfo;
  collapsed: boolean;
}

/** What the agent read of a channel or a thread. */
export function SlackMessageSegmentCard({ tc, collapsed }: SlackMessageSegmentCardProps) {
  const messages = parseMessageSegment(tc)?.messages ?? [];
  const error = parseSlackError(tc);
  // A call can complete and still carry an error from Slack, so both kinds of failure are joined
  // here.
  const isError = error !== null || isToolError(tc);
  // This is a hook and must run on every render. It stands here because `body` returns early when
  // there are messages or an error.
  const isLoading = useHeldLoading(isToolRunning(tc));
  const body = () => {
    // The order of these checks is the rule: messages win over an error, and an error wins over
    // loading. "No messages found." is left for a call that neither failed nor is loading.
    if (messages.length > 0) return <MessageSegmentBody messages={messages} />;
    if (isError)
      return <ToolErrorBody result={error ? slackErrorMessage(error) : tc.result} fallback={REQUEST_FAILED} />;
    return isLoading ? <LoadingRow label="Reading Slack" /> : <EmptyRow label="No messages found." />;
  };
  return (
    <CollapsibleCard
      icon={<SlackLogo size={13} />}
      header={isError ? 'Messages failed' : headerOf(tc)}
      body={<CardScrollRegion className="max-h-130">{body()}</CardScrollRegion>}
      isError={isError}
      collapsed={collapsed}
    />
  );
}

function headerOf(tc: ToolCallInfo): string {
  // The defaults cover a call that cannot be parsed yet. It then counts as a channel with no
  // messages, and its name is taken from the arguments.
  const { messages = [], channelName = null, isThread = false } = parseMessageSegment(tc) ?? {};
  const channel = channelName === null ? requestedChannel(tc) : `#${channelName}`;
  // Running is tested first, because the count below means something only once the answer is
  // there.
  if (isToolRunning(tc)) return isThread ? 'Reading Slack thread' : `Reading Slack messages (${channel})`;
  if (isThread) return `Read ${counted(messages.length, 'thread message')}`;
  return `Read ${counted(messages.length, 'message')} from ${channel}`;
}

/**
 * Unlike a channel's name, the id gets no "#" in front: a request for "C123" is headed "Reading
 * Slack messages (C123)" until the name is known.
 */
const requestedChannel = (tc: ToolCallInfo) => str(callArgs(tc).channel_id) ?? 'messages';

/** Messages as they stand in Slack, in the order of the answer. */
const MessageSegmentBody = ({ messages }: { messages: readonly SlackMessage[] }) => (
  <div className="py-2">
    <GrowingRows
      rowPx={50}
      rows={messages.map((message, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: an answer never changes, and may hold one message twice
        <MessageInDay key={index} message={message} previous={messages[index - 1]} />
      ))}
    />
  </div>
);

function MessageInDay({ message, previous }: { message: SlackMessage; previous: SlackMessage | undefined }) {
  const day = slackDayLabel(message.ts);
  // Days are compared by their labels, and only with the message directly before. The first
  // message has none before it, so it always begins a day.
  const isNewDay = !previous || day !== slackDayLabel(previous.ts);
  // An empty label draws no divider. `!isNewDay` has to come before `sameAuthor`, since it proves
  // that there is a previous message.
  return (
    <>
      {isNewDay && day && <DayDivider label={day} />}
      <SlackMessageRow message={message} compact={!isNewDay && sameAuthor(message, previous)} />
    </>
  );
}

/**
 * The id goes first, so two people with the same name stay apart, and one person who changed names
 * stays together.
 */
const authorOf = ({ userId, username }: SlackMessage) => userId ?? username;
const sameAuthor = (a: SlackMessage, b: SlackMessage) => authorOf(a) === authorOf(b);

/**
 * The line runs across the whole row. The label comes after it and has its own background, so it
 * covers the middle of the line.
 */
const DayDivider = ({ label }: { label: string }) => (
  <div className="relative flex h-8 items-center justify-center">
    <span className="bg-line-faint absolute inset-x-4 top-1/2 h-px" />
    <span className="border-line-faint bg-popover-bg text-small text-muted h-pill relative flex items-center gap-1 rounded-full border px-3">
      {label}
      {label !== 'Today' && label !== 'Yesterday' && <ChevronDown size={12} />}
    </span>
  </div>
);

function SlackMessageRow({ message, compact }: { message: SlackMessage; compact: boolean }) {
  const { username, avatarUrl, ts, text, files, reactions } = message;
  // A message may consist of files alone, so empty text draws nothing. The lists are compared with
  // 0 because React would print a bare 0.
  return (
    <div className={`flex gap-2.5 px-3 ${compact ? 'py-0.5' : 'py-1.5'}`}>
      <span className="pt-0.5">
        <SlackAvatar name={username} avatarUrl={avatarUrl} px={32} />
      </span>
      <div className="text-normal text-primary min-w-0 flex-1">
        <p className="flex items-baseline gap-2">
          <span className="text-highlight truncate font-semibold">{username}</span>
          <span className="text-dim text-[11.5px] tabular-nums">{slackMessageTime(ts)}</span>
        </p>
        {text && <SlackMessageText text={text} />}
        {files.length > 0 && (
          <GrowingRows
            rowPx={56}
            className="flex flex-col items-start gap-1.5 pt-1.5"
            rows={files.map((file, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: files never move
              <SlackFilePreview key={index} file={file} />
            ))}
          />
        )}
        {reactions.length > 0 && <ReactionBar reactions={reactions} />}
      </div>
    </div>
  );
}

/**
 * Reactions wrap, so `rowPx` is the height that one adds on average and not the height of a chip.
 * For example, nine chips on a line of 27 px come to 3 px each.
 */
const ReactionBar = ({ reactions }: { reactions: readonly SlackReaction[] }) => (
  <GrowingRows
    rowPx={3}
    step={100}
    className="flex flex-wrap gap-1.5 pt-1.5"
    rows={reactions.map(({ name, count }, index) => (
      <span
        // biome-ignore lint/suspicious/noArrayIndexKey: reactions never move
        key={index}
        className="bg-surface-hover text-small text-muted flex h-5.5 max-w-full items-center gap-1.5 rounded-full px-2 tabular-nums"
      >
        <span className="truncate text-[13px]">{emojiFor(name)}</span>
        {count}
      </span>
    ))}
  />
);
