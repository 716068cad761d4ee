import { breakField, fieldsOf, oddities, valueAt } from '@vorn/gateway/agent/cards/break-fields';
import { cardCalls } from '@vorn/gateway/agent/cards/services';
import type { PlayedCall } from '@vorn/gateway/agent/played-calls';
import type { JsonObject } from '@vorn/gateway/server/fields';
import { groupToolCalls } from '@vorn/renderer/tools/tool-groups';
import type { ReactNode } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import { expect, test } from 'vitest';
import { GROUP_CARDS } from '../../src/renderer/connectors/group-cards';
import { connectorCall } from '../../src/renderer/connectors/sample-calls';

// Services answer in any shape. Whatever a field holds, people see the rest of the answer.

const wordsOf = (drawn: ReactNode) => renderToStaticMarkup(drawn).replace(/<[^>]*>/g, '\n');

/** What people read of the answer; null if the call has no card for it. */
function read({ input }: PlayedCall, structured: JsonObject): string | null {
  const call = connectorCall({ tool: String(input.tool_name), args: input.args as JsonObject, structured });
  const [group] = groupToolCalls([call]);
  const card = group && GROUP_CARDS.get(group.ruleId);
  return card ? wordsOf(card([call], false)) : null;
}

const calls = cardCalls(Date.UTC(2026, 4, 21)).map((call) => [String(call.input.tool_name), call] as const);

test.each(calls)('%s', (_, call) => {
  const { structured } = call.metadata as { structured: JsonObject };
  const whole = read(call, structured);
  expect(whole).not.toBeNull();
  const texts = fieldsOf(structured).flatMap((path) => {
    const value = valueAt(structured, path);
    return typeof value === 'string' && whole?.includes(value) ? [{ path, value }] : [];
  });
  const lost: string[] = [];
  for (const path of fieldsOf(structured)) {
    for (const [name, oddity] of oddities) {
      const rest = read(call, breakField(structured, path, oddity));
      if (rest === null) continue;
      const record = path.slice(0, -1);
      for (const text of texts) {
        const isElsewhere = record.some((step, index) => text.path[index] !== step);
        if (isElsewhere && !rest.includes(text.value)) lost.push(`${path.join('.')} is ${name}: "${text.value}"`);
      }
    }
  }
  expect(lost).toEqual([]);
});
