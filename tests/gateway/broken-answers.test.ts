import { breakField, fieldsOf, oddities, valueAt } from '@vorn/gateway/agent/cards/break-fields';
import { cardCalls } from '@vorn/gateway/agent/cards/services';
import type { JsonObject } from '@vorn/gateway/server/fields';
import { groupToolCalls } from '@vorn/renderer/tools/tool-groups';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { GROUP_CARDS } from '../../src/renderer/connectors/group-cards';
import { connectorCall } from '../../src/renderer/connectors/sample-calls';

// Services answer in any shape. Whatever a field holds, people see the rest of the answer.

interface Answer {
  tool: string;
  args: JsonObject;
  structured: JsonObject;
}

const groupOf = ({ tool, args, structured }: Answer) => groupToolCalls([connectorCall({ tool, args, structured })])[0];

/** What people read of the answer; null for one that has no card. */
function read(answer: Answer): string | null {
  const group = groupOf(answer);
  const card = group && GROUP_CARDS.get(group.ruleId)?.(group.tcs, false);
  return card ? renderToStaticMarkup(card).replace(/<[^>]*>/g, '') : null;
}

/** A good answer for each card. */
const answers = new Map(
  cardCalls(Date.UTC(2026, 4, 21)).map(({ input, metadata }) => {
    const { structured } = metadata as { structured: JsonObject };
    const answer = { tool: String(input.tool_name), args: input.args as JsonObject, structured };
    return [groupOf(answer)?.ruleId, answer];
  }),
);

test('there is one for each card', () => {
  expect([...answers.keys()].toSorted()).toEqual([...GROUP_CARDS.keys()].toSorted());
});

test.each([...answers])('%s', (_, answer) => {
  const { structured } = answer;
  const whole = read(answer);
  const words = fieldsOf(structured).flatMap((path) => {
    const value = valueAt(structured, path);
    // What a service includes beside its answer shows only where that refers to it.
    return path[0] !== 'includes' && typeof value === 'string' && whole?.includes(value) ? [{ path, value }] : [];
  });
  expect(words).not.toEqual([]);

  const lost: string[] = [];
  for (const path of fieldsOf(structured)) {
    const record = path.slice(0, -1);
    const elsewhere = words.filter((word) => record.some((step, depth) => word.path[depth] !== step));
    for (const [oddity, value] of oddities) {
      const rest = read({ ...answer, structured: breakField(structured, path, value) });
      for (const { value } of elsewhere) {
        if (rest?.includes(value) === false) lost.push(`“${value}” when ${path.join('.')} is ${oddity}`);
      }
    }
  }
  expect(lost).toEqual([]);
});
