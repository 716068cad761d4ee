/*
 * Shows the Slack cards with invented data, one card state after another. The constants build on
 * each other: people are spread into messages and hits, these go into the structured answers, and
 * each answer is joined with the tool that gives it. The resulting calls are handed to one
 * expanded row, within the contexts for Markdown sources and tools. Times are relative to the
 * moment this module loads, so the samples keep their ages whenever they are opened.
 */
import { ToolRow } from '../../conversation/rows/tool-row';
import { sampleSources } from '../../markdown/sample-sources';
import { MarkdownSourcesContext } from '../../store/markdown-context';
import { SampleToolScope } from '../../tools/sample-tool-scope';
import { connectorCall } from '../sample-calls';

export const title = 'Cards of Slack';

/**
 * In seconds, the unit of Slack's times, not in milliseconds.
 */
const DAY = 86_400;
/**
 * Gives a text with six decimals, the form in which a message carries its time. It is worked out
 * once per message, at load, and does not move on while the page is open.
 */
const ago = (seconds: number) => (Date.now() / 1000 - seconds).toFixed(6);

const tora = { user_id: 'U1', username: 'Tora Lind' };
const jonas = { user_id: 'U2', username: 'Jonas Ek' };
const ada = { user_id: 'U3', username: 'Ada Berg', avatar_url: 'https://pictures.example/ada.png' };
const permalink = 'https://example.com/archives/C1/p1';

/**
 * Oldest first: a smaller number of seconds is a later time, so 4 * DAY - 60 lies one minute after
 * 4 * DAY. The first three are by one person within 90 seconds, the last two by others, four days
 * later. Between them they have a mention, a labelled link with an escaped "&", files with and
 * without text, reactions with a skin tone and with a custom name, and a line break.
 */
const MESSAGES = [
  {
    ...jonas,
    ts: ago(4 * DAY),
    text: '<@U1|Tora Lind> we would like to change nothing from June 1st to 5th. Does that hold with the summer timetable?',
    files: [
      { name: 'summer.pdf', title: 'Summer timetable, third and final draft, corrected', filetype: 'pdf', permalink },
    ],
  },
  { ...jonas, ts: ago(4 * DAY - 60), text: 'The list is <https://example.com/pier?a=1&amp;b=2|on the pier>, too.' },
  { ...jonas, ts: ago(4 * DAY - 90), files: [{ name: 'pier.jpg', is_image: true, permalink }] },
  {
    ...tora,
    ts: ago(120),
    text: 'Holds. The gulls have been told.',
    reactions: [
      { name: 'thumbsup::skin-tone-3', count: 4 },
      { name: 'gull-of-the-month', count: 2 },
    ],
  },
  {
    ...ada,
    ts: ago(60),
    text: 'I put it on the blackboard as well :tada:\n<!here> please stop wiping the blackboard.',
  },
];

/**
 * The three differ in where they were found: a channel, a private channel, and a direct message
 * that has neither a channel name nor a link. 400 days are more than a leap year, so the last one
 * falls in an earlier calendar year and its date needs the year.
 */
const HITS = [
  {
    ...tora,
    ts: ago(3600),
    permalink,
    channel_name: 'harbour-office',
    text: 'Which freeze week? The one in the plan or the one on the blackboard? They are not the same, and the blackboard has been right more often. It also has the better handwriting, and nobody has to log in to read it.',
  },
  {
    ...jonas,
    ts: ago(DAY),
    permalink,
    channel_name: 'booking-core',
    is_private: true,
    text: 'No merges in the freeze week, not even small ones.',
  },
  { ...ada, ts: ago(400 * DAY), is_im: true, text: 'Last year’s freeze was an actual freeze, wasn’t it' },
];

const PROFILE = {
  id: 'U1',
  team_id: 'T1',
  name: 'Tora Lind',
  title: 'Harbour master',
  email: 'tora@skerry-harbour.example',
  status_text: 'On the pier, shout',
  presence: 'active',
  timezone: 'Europe/Oslo',
};

const query = 'in:#harbour freeze week';
/**
 * Spread beside messages or used alone, so the same error can be seen with and without content.
 */
const expired = { error: { code: 'AUTH' } };

const thread = { tool: 'mcp_slack_read_thread' };
const channel = { tool: 'mcp_slack_read_channel', args: { channel_id: 'C1' } };
const search = { tool: 'mcp_slack_search_messages', args: { query } };
const profile = { tool: 'mcp_slack_get_user_profile' };
/**
 * A failure of the call itself: it has a plain result and no structured answer, unlike the errors
 * within `structured`.
 */
const failed = { isError: true, result: 'The connector did not answer within 30 seconds.' };

/**
 * For each kind of card, the order is roughly a full answer, then running, empty and failed ones.
 * `MESSAGES.slice(4)` leaves just the last message, to show an error together with content. The
 * bot's profile lacks the title, mail address and time zone that the full one has.
 */
const CALLS = [
  connectorCall({ ...thread, structured: { is_thread: true, messages: MESSAGES } }),
  connectorCall({ ...channel, status: 'running' }),
  connectorCall({ ...channel, structured: { channel_name: 'harbour', messages: [] } }),
  connectorCall({ ...channel, structured: expired }),
  connectorCall({ ...channel, structured: { ...expired, messages: MESSAGES.slice(4) } }),
  connectorCall({ ...channel, ...failed }),
  connectorCall({ ...search, structured: { query, results: HITS } }),
  connectorCall({ ...search, status: 'running' }),
  connectorCall({ ...search, structured: { results: [] } }),
  connectorCall({ ...search, structured: { error: { code: 'RATE_LIMITED', retry_after_seconds: 30 } } }),
  connectorCall({ ...search, ...failed }),
  connectorCall({ ...profile, structured: PROFILE }),
  connectorCall({ ...profile, structured: { name: 'tide-report', is_bot: true, presence: 'away' } }),
  connectorCall({ ...profile, status: 'running' }),
  connectorCall({ ...profile, structured: {} }),
  connectorCall({ ...profile, structured: { error: { code: 'NOT_FOUND' } } }),
  connectorCall({ ...profile, ...failed }),
];

export default function SlackSamples() {
  return (
    <MarkdownSourcesContext value={sampleSources}>
      <SampleToolScope>
        <div className="w-full">
          <ToolRow toolCalls={CALLS} collapsed={false} skipEntrance />
        </div>
      </SampleToolScope>
    </MarkdownSourcesContext>
  );
}
