import { breakField, fieldsOf, oddities, valueAt } from '@vorn/gateway/agent/cards/break-fields';
import { cardCalls } from '@vorn/gateway/agent/cards/services';
import { type OutsideItem, outsideItems } from '@vorn/gateway/resources/outside-world';
import type { JsonObject } from '@vorn/gateway/server/fields';
import { groupToolCalls } from '@vorn/renderer/tools/tool-groups';
import { createElement, type ReactNode } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { PRSummary } from '../../src/renderer/connectors/github/pr-summary';
import { asPRDetail } from '../../src/renderer/connectors/github/pull-request-detail';
import { GROUP_CARDS } from '../../src/renderer/connectors/group-cards';
import { asLinearIssue } from '../../src/renderer/connectors/linear/issue-detail';
import { IssueSummary } from '../../src/renderer/connectors/linear/issue-summary';
import { connectorCall } from '../../src/renderer/connectors/sample-calls';
import { asRecord } from '../../src/renderer/references/outside-record';
import { hydrateReferenceData } from '../../src/renderer/side-panel/reference-facets';

// Services answer in any shape. Whatever a field holds, people see the rest of the answer.

interface Shown {
  answer: JsonObject;
  /** Draws it; nothing for an answer that has no card. */
  draw(answer: JsonObject): ReactNode;
}

/** A good answer for each card, by the rule that chooses the card. */
const cards = new Map(
  cardCalls(Date.UTC(2026, 4, 21)).map(({ input, metadata }): [string | undefined, Shown] => {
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

/** The pages of the side panel show what is told only on request, too. */
const pages = ['example/trail-map#42', 'MAP-17'].map((wanted): [string, Shown] => {
  const { kind, key, data, facets } = outsideItems.find(({ key }) => key === wanted) as OutsideItem;
  return [
    key,
    {
      answer: { data, facets },
      draw({ data, facets }) {
        const fetched = Object.entries(asRecord(facets) ?? {}).map(([name, data]) => [name, { data, fetchedAt: '' }]);
        const whole = hydrateReferenceData(kind, asRecord(data) ?? {}, Object.fromEntries(fetched));
        const [pr, issue] = [asPRDetail(whole), asLinearIssue(whole)];
        if (pr) return createElement(PRSummary, { pr, variant: 'panel' });
        return issue && createElement(IssueSummary, { issue, variant: 'panel' });
      },
    },
  ];
});

test('there is an answer for each card', () => {
  expect([...cards.keys()].toSorted()).toEqual([...GROUP_CARDS.keys()].toSorted());
});

test.each([...cards, ...pages])('%s', (_, { answer, draw }) => {
  const read = (answer: JsonObject) => {
    const drawn = draw(answer);
    return drawn ? new Set(renderToStaticMarkup(drawn).split(/<[^>]*>|\s+/)) : null;
  };
  const whole = read(answer);
  const written = fieldsOf(answer).flatMap((path) => {
    const value = valueAt(answer, path);
    // What a service includes beside its answer shows only where that refers to it.
    if (path[0] === 'includes' || typeof value !== 'string') return [];
    return value.split(/\s+/).map((word) => ({ path, word }));
  });
  const isOnce = ({ word }: { word: string }) => written.filter((other) => other.word === word).length === 1;
  const words = written.filter((one) => /^\p{L}{5,}$/u.test(one.word) && isOnce(one) && whole?.has(one.word));
  expect(words).not.toEqual([]);

  const lost: string[] = [];
  for (const path of fieldsOf(answer)) {
    const record = path.slice(0, -1);
    const elsewhere = words.filter((one) => record.some((step, depth) => one.path[depth] !== step));
    for (const [oddity, value] of oddities) {
      const rest = read(breakField(answer, path, value));
      for (const { word } of elsewhere) {
        if (rest?.has(word) === false) lost.push(`“${word}” when ${path.join('.')} is ${oddity}`);
      }
    }
  }
  expect(lost).toEqual([]);
});
