import { cardCalls } from '@vorn/gateway/agent/cards/services';
import { outsideItem } from '@vorn/gateway/resources/outside-world';
import type { JsonObject } from '@vorn/gateway/server/fields';
import { groupToolCalls } from '@vorn/renderer/conversation/rows/tool-groups';
import { createElement, type ReactNode } from 'react';
import { asPRDetail } from '../src/renderer/connectors/github/github-answers';
import { PRPage } from '../src/renderer/connectors/github/pr-page';
import { GROUP_CARDS } from '../src/renderer/connectors/group-cards';
import { IssuePage } from '../src/renderer/connectors/linear/issue-page';
import { asLinearIssue } from '../src/renderer/connectors/linear/linear-answers';
import { connectorCall } from '../src/renderer/connectors/sample-calls';
import { asRecord } from '../src/renderer/references/outside-record';
import { hydrateReferenceData } from '../src/renderer/side-panel/reference-details';

/** The answer of a service, and how the client shows it. */
export interface ShownAnswer {
  answer: JsonObject;
  /** Draws the answer. Returns nothing if there is no card for it. */
  draw(answer: JsonObject): ReactNode;
}

/** A good answer for each card, by the id of the rule that chooses the card. */
export const cards = new Map(
  cardCalls(Date.UTC(2026, 4, 21)).map(({ input, metadata }): [string | undefined, ShownAnswer] => {
    const { structured: answer } = metadata as { structured: JsonObject };
    const groupOf = (structured: JsonObject) =>
      groupToolCalls([connectorCall({ tool: String(input.tool_name), args: input.args as JsonObject, structured })])[0];
    return [
      groupOf(answer)?.ruleId,
      {
        answer,
        draw(structured) {
          const group = groupOf(structured);
          return group && GROUP_CARDS.get(group.ruleId)?.(group.tcs, false);
        },
      },
    ];
  }),
);

/** Good answers for the pages of the side panel, which also show what services tell only when asked. */
export const pages = ['example/trail-map#42', 'MAP-17'].map((key): [string, ShownAnswer] => {
  const { kind, data, facets } = outsideItem(key);
  return [
    key,
    {
      answer: { data, facets },
      draw({ data, facets }) {
        const fetched = Object.entries(asRecord(facets) ?? {}).map(([name, data]) => [name, { data, fetchedAt: '' }]);
        const whole = hydrateReferenceData(kind, asRecord(data) ?? {}, Object.fromEntries(fetched));
        const [pr, issue] = [asPRDetail(whole), asLinearIssue(whole)];
        if (pr) return createElement(PRPage, { pr });
        return issue && createElement(IssuePage, { issue });
      },
    },
  ];
});
