import { CatalogEntrySchema, TestResultSchema } from '@vorn/gateway-api/integrations';
import { expect, test } from 'vitest';
import { describeCustomStatus, dotTone } from './plugin-status';

const entry = (more: object) =>
  CatalogEntrySchema.parse({
    slug: 'mail',
    display_name: 'Mail',
    description: '',
    category: '',
    storage: 'mcp',
    connected: true,
    ...more,
  });
const twoAccounts = {
  multi_instance: true,
  instances: [
    { slug: 'ada', label: null },
    { slug: 'grace', label: null },
  ],
};
const works = TestResultSchema.parse({ connected: true, tool_count: 1 });
const fails = TestResultSchema.parse({ connected: false });

test.each([
  ['nothing for what is not connected', 'none', { connected: false }, { mail: fails }, []],
  ['nothing without accounts', 'none', { multi_instance: true }, {}, []],
  ['that it works, before any test', 'ok', {}, {}, []],
  ['that it fails', 'bad', {}, { mail: fails }, []],
  ['a running test, whatever the last one said', 'checking', {}, { mail: fails }, ['mail']],
  ['an account that fails, while another is tested', 'bad', twoAccounts, { ada: works, grace: fails }, ['ada']],
  ['an account that was not tested yet', 'checking', twoAccounts, { ada: works }, []],
  ['that all accounts work', 'ok', twoAccounts, { ada: works, grace: works }, []],
])('a plug-in shows %s', (_, tone, more, tests, testing) => {
  const state = { catalogTest: new Map(Object.entries(tests)), catalogTesting: new Set(testing) };
  expect(dotTone(entry(more), state)).toBe(tone);
});

test.each([
  ['checking', 'Checking tools…', {}, fails, true],
  ['bad', 'No such host', {}, { ...fails, error: 'No such host' }, false],
  ['bad', 'Connection issue', {}, fails, false],
  ['ok', '1 tool', { tool_count: 7 }, works, false],
  ['ok', '7 tools', { tool_count: 7 }, undefined, false],
  ['unknown', '0 tools', { connected: false }, undefined, false],
])('a custom server that is %s says "%s"', (dot, line, more, result, isTesting) => {
  expect(describeCustomStatus(entry(more), result, isTesting)).toEqual({ dot, line });
});
