/*
 * Builds Slack calls: a search, a channel, a thread and two profiles. The people are spread into
 * their messages, and times are computed from one `now`, so ids and timestamps agree between
 * messages and the calls that refer to them. The texts carry Slack's own markup for mentions,
 * links, channels and emoji, as well as escaped characters, which a client has to turn into
 * readable text.
 */
import type { PlayedCall } from '../played-calls';
import { ask, DAY, HOUR, MINUTE } from './answer';

/**
 * Messages name their author with `user_id` and `username`, while the profiles below use `id` and
 * `name`.
 */
const ida = { user_id: 'U0IDA', username: 'Ida Lund' };
const tomas = { user_id: 'U0TOMAS', username: 'Tomas Berg' };
const robin = { user_id: 'U0ROBIN', username: 'Robin Maas' };

export function askSlack(now: number): PlayedCall[] {
  /** Returns the time of a message. Slack also uses it as the message's id, so each message needs another one. */
  const ago = (ms: number) => ((now - ms) / 1000).toFixed(6);
  const permalink = 'https://example.com/archives/C0HUTS/p1';
  // Runs from the oldest message to the newest. The first one must stay first, since its `ts`
  // identifies the thread in the call below. An age of `4 * DAY - MINUTE` is one minute after it.
  const thread = [
    {
      ...robin,
      ts: ago(4 * DAY),
      text: '<@U0TOMAS|Tomas Berg> we would like to publish on Friday. Does that hold with the snow?',
      files: [{ id: 'F1', name: 'opening-days.pdf', title: 'Opening days, third and final draft', filetype: 'pdf' }],
    },
    { ...robin, ts: ago(4 * DAY - MINUTE), text: 'The list is <https://example.com/huts|on our page>, too.' },
    {
      ...tomas,
      ts: ago(3 * MINUTE),
      text: 'Holds. The goats have been told &amp; they agree :mountain:',
      reactions: [
        { name: 'thumbsup::skin-tone-3', count: 4, users: ['U0IDA'] },
        { name: 'goat', count: 2 },
      ],
    },
  ];
  // Also oldest first, with ages of 26 hours, 2 hours and 1 hour 59 minutes. The minute keeps the
  // two messages of the same author from sharing a `ts`.
  const channel = [
    { ...ida, ts: ago(DAY + 2 * HOUR), text: 'The north hut has *closed*. The south hut says it has not, but louder.' },
    { ...tomas, ts: ago(2 * HOUR), text: '<!here> please stop wiping the blackboard.\nIt was the only copy.' },
    { ...tomas, ts: ago(2 * HOUR - MINUTE), text: 'See <#C0HUTS|huts> :sweat_smile:' },
  ];
  // Newest first, unlike the channel. The three come from a public channel, a private one and a
  // direct message; the last has neither a permalink nor a channel name.
  const results = [
    {
      ...tomas,
      ts: ago(3 * HOUR),
      text: 'Which snow week? The one in the plan or the one outside? They are not the same, and outside has been right more often.',
      permalink,
      channel_id: 'C0HUTS',
      channel_name: 'huts',
    },
    {
      ...robin,
      ts: ago(DAY),
      text: 'No releases in the snow week, not even small ones.',
      permalink: `${permalink}2`,
      channel_id: 'C0CORE',
      channel_name: 'map-core',
      is_private: true,
    },
    {
      ...ida,
      ts: ago(380 * DAY),
      text: 'Last year it snowed in that week, didn’t it?',
      channel_id: 'D0IDA',
      is_im: true,
    },
  ];
  const profile = {
    id: 'U0TOMAS',
    name: 'Tomas Berg',
    display_name: 'tomas',
    team_id: 'T0TRAIL',
    title: 'Keeper of the south hut',
    email: 'tomas@huts.example',
    status_text: 'Above the clouds',
    presence: 'active',
    timezone: 'Europe/Oslo',
  };
  // Lacks the title, email, status and time zone that the person's profile has.
  const bot = { id: 'B0SNOW', name: 'Snow report', is_bot: true };
  return [
    ask('slack_search_messages', { query: 'in:#huts "snow week"' }, { query: 'in:#huts "snow week"', results }),
    ask(
      'slack_read_channel',
      { channel_id: 'C0HUTS' },
      { channel_id: 'C0HUTS', channel_name: 'huts', messages: channel },
    ),
    ask(
      'slack_read_thread',
      { channel_id: 'C0HUTS', thread_ts: thread[0]?.ts },
      { channel_id: 'C0HUTS', channel_name: 'huts', is_thread: true, messages: thread },
    ),
    ask('slack_get_user_profile', { user_id: 'U0TOMAS' }, profile),
    ask('slack_get_user_profile', { user_id: 'B0SNOW' }, bot),
  ];
}
