import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { markerForCall } from '../../../tools/action-markers';
import { displayServer, parseMcpCall, parseSearchTools } from '../../../tools/connector-calls';
import { describeCall, isFailure, isTerminalCall, phraseFor } from '../../../tools/describe-tool';
import type { ToolGroup } from '../tool-groups';

type ToConnector = (slug: string) => string;

/**
 * Returns what the group's finished calls have done, in a few words. `isAlone` is true if no other group shares the
 * line.
 */
export function summaryFor(
  { ruleId }: Pick<ToolGroup, 'ruleId'>,
  done: readonly ToolCallInfo[],
  toConnector: ToConnector,
  isAlone: boolean,
): string {
  switch (ruleId) {
    case 'mcp':
      return countPhrases(done.flatMap((call) => serviceNames(parseMcpCall(call)?.server, toConnector)));
    case 'search-tools': {
      const phrases = done.flatMap((call) =>
        serviceNames(parseSearchTools(call), toConnector).map((name) =>
          isAlone ? name : phraseFor(call, (inProgress) => `${inProgress ? 'Searching' : 'Searched'} ${name} tools`),
        ),
      );
      return countPhrases(phrases);
    }
    case 'action-marker':
      return [...new Set(done.map((call) => markerForCall(call).label))].join(', ');
    default:
      return toolSummary(done);
  }
}

const serviceNames = (slug: string | null | undefined, toConnector: ToConnector) =>
  slug ? [displayServer(toConnector(slug))] : [];

/** Returns a summary like "Read file ×3, Searched". A command counts as done even if it failed, since it has run. */
function toolSummary(calls: readonly ToolCallInfo[]): string {
  return countPhrases(
    calls.map((call) => {
      const { category } = describeCall(call);
      return isTerminalCall(call) && isFailure(call) ? category(false) : phraseFor(call, category);
    }),
  );
}

/** Returns each phrase once with its count, in the order in which they first appear. */
function countPhrases(phrases: readonly string[]): string {
  const counts = new Map<string, number>();
  for (const phrase of phrases) counts.set(phrase, (counts.get(phrase) ?? 0) + 1);
  return [...counts].map(([phrase, count]) => (count > 1 ? `${phrase} ×${count}` : phrase)).join(', ');
}
