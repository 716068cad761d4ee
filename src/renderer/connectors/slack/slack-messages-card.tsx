import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolError, isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { counted } from '@vorn/client-core/text/counted';
import { SlackLogo } from '../../brands/slack-logo';
import { LoadingRow, useHeldLoading } from '../../components/ui/motion/loading';
import { callArgs } from '../../tools/connector-calls';
import { CardScrollRegion } from '../card/card-scroll-region';
import { CollapsibleCard } from '../card/collapsible-card';
import { EmptyRow, ToolErrorBody } from '../card/tool-error-body';
import { MessageSegmentBody } from './message-segment-body';
import { parseMessageSegment } from './slack-calls';
import { parseSlackError, REQUEST_FAILED, slackErrorMessage } from './slack-errors';
import { str } from './slack-records';

interface SlackMessageSegmentCardProps {
  tc: ToolCallInfo;
  collapsed: boolean;
}

/** What the agent read of a channel or a thread. */
export function SlackMessageSegmentCard({ tc, collapsed }: SlackMessageSegmentCardProps) {
  const messages = parseMessageSegment(tc)?.messages ?? [];
  const error = parseSlackError(tc);
  const isError = error !== null || isToolError(tc);
  const isLoading = useHeldLoading(isToolRunning(tc));
  const body = () => {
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
  const { messages = [], channelName = null, isThread = false } = parseMessageSegment(tc) ?? {};
  const channel = channelName === null ? requestedChannel(tc) : `#${channelName}`;
  if (isToolRunning(tc)) return isThread ? 'Reading Slack thread' : `Reading Slack messages (${channel})`;
  if (isThread) return `Read ${counted(messages.length, 'thread message')}`;
  return `Read ${counted(messages.length, 'message')} from ${channel}`;
}

const requestedChannel = (tc: ToolCallInfo) => str(callArgs(tc).channel_id) ?? 'messages';
