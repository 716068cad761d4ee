import type { IncomingAsk } from '@vorn/gateway-api/asks';
import { ClosedAsk, OpenAskHeader } from './ask-row';
import { EmptyState } from './inbox-view';

export const title = 'Inbox';

const ask = (askerLabel: string, hoursAgo: number, questions: string[], delegateThreadId: string | null = null) =>
  ({
    promptId: askerLabel,
    threadId: askerLabel,
    toolUseId: askerLabel,
    askerLabel,
    questions: questions.map((question) => ({
      question,
      header: null,
      freetext: true,
      options: null,
      multi_select: false,
    })),
    requestedAt: new Date(Date.now() - hoursAgo * 3_600_000).toISOString(),
    delegateThreadId,
  }) satisfies IncomingAsk;

const fresh = ask('Jonas Ek', 0.2, [
  'Whit Monday is in the summer timetable twice. Which plan holds?',
  'Why?',
  'Says who?',
]);
const starting = ask('Aiyana Brandt', 2, ['May I send them names?']);
const handedOver = ask('Tomasz Wrona', 5, ['Which of the two scanners on pier 3 is the one that works?'], 'thread');
const long = ask('The office of the harbour master of the outer islands and all their lighthouses', 80, [
  'May the seagull stay on the tickets? '.repeat(20),
]);

const ignore = () => {};

export default function InboxSamples() {
  return (
    <>
      {[fresh, handedOver, long].map((row) => (
        <ClosedAsk key={row.promptId} ask={row} onOpen={ignore} />
      ))}
      {[fresh, starting, handedOver].map((row) => (
        <div key={row.promptId} className="w-full">
          <OpenAskHeader ask={row} isStarting={row === starting} onHandOver={ignore} />
        </div>
      ))}
      <div className="grid w-full grid-cols-2 *:pt-6">
        <EmptyState loaded />
        <EmptyState loaded={false} />
      </div>
    </>
  );
}
