/*
 * Checks `breakFields` with the calls of all services: the first field must survive the first
 * oddity, and the last oddity must land in exactly one text.
 */
import { expect, test } from 'vitest';
import type { JsonObject } from '../../server/fields';
import type { PlayedCall } from '../played-calls';
import { breakFields, fieldsOf, valueAt } from './break-fields';
import { cardCalls } from './services';

const answerOf = ({ metadata }: PlayedCall) => (metadata as { structured: JsonObject }).structured;

test.each(cardCalls(0).map((call) => ({ ...call, tool: call.input.tool_name })))('odd answers of $tool', (call) => {
  const whole = answerOf(call);
  const answers = breakFields(call).map(answerOf);
  const [first = ''] = Object.keys(whole);
  expect(answers[0]?.[first]).toBeDefined(); // the list itself stays, since its first field is intact

  const long = answers.at(-1);
  // The long text has 174,762 × 6 = 1,048,572 characters. A list around it gets as long when
  // turned into a string, hence the filter for texts below.
  const places = fieldsOf(long).filter((path) => String(valueAt(long, path)).length > 1_000_000);
  const texts = places.map((path) => valueAt(whole, path)).filter((value) => typeof value === 'string');
  expect(texts).toHaveLength(1);
});
