import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { mcpStructured } from '../../tools/connector-calls';
import { errorReader, type ServiceError } from '../slack-and-x-errors';

const readError = errorReader('Slack', {
  NOT_FOUND: 'Not found on Slack — the user, channel, or message may not exist or be inaccessible.',
});

/** The message for calls that don't say what went wrong. */
export const REQUEST_FAILED = 'Slack request failed.';

/** Returns the error that Slack reported in the result of a completed call. */
export const parseSlackError = (call: ToolCallInfo) =>
  call.status === 'completed' ? readError(mcpStructured(call)?.error) : null;

/** Returns our own words for an error, since Slack's are for programmers. Only an unknown error shows those. */
export const slackErrorMessage = ({ code, message, sentence }: ServiceError) =>
  (code === 'UNKNOWN' && message) || sentence;
