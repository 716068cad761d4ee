import { expect, test } from 'vitest';
import { callArgs, callToolName, mcpStructured } from '../tools/connector-calls';
import { sampleCall } from '../tools/sample-tool-scope';
import { makeCardDetector } from './card-detector';
import { connectorCall } from './sample-calls';

const tool = 'mcp_linear_get_issue';
const parse = (call: Parameters<typeof mcpStructured>[0]) => mcpStructured(call)?.id ?? null;

test.each([
  { name: 'one that waits', call: connectorCall({ tool, status: 'pending' }), has: true },
  { name: 'one that has failed', call: connectorCall({ tool, isError: true }), has: true },
  { name: 'one whose answer can be read', call: connectorCall({ tool, structured: { id: 'SKY-1' } }), has: true },
  { name: 'one whose answer cannot', call: connectorCall({ tool, structured: { no: 1 } }), has: false },
  { name: 'one that tells of an error', call: connectorCall({ tool, result: 'Sorry' }), has: true },
  { name: "another tool's", call: connectorCall({ tool: 'mcp_linear_x', status: 'running' }), has: false },
  { name: 'one that is called directly', call: sampleCall(tool, {}, { status: 'running' }), has: false },
])('$name has a card: $has', ({ call, has }) => {
  const isSorry = ({ result }: typeof call) => result === 'Sorry';
  expect(makeCardDetector(tool, parse, isSorry)(call)).toBe(has);
  expect(makeCardDetector(new Set(['mcp_other', tool]), parse, isSorry)(call)).toBe(has);
});

test('a detector can say by itself which calls it claims', () => {
  const isGet = makeCardDetector((call) => callToolName(call) === tool && callArgs(call).method === 'get', parse);
  expect(isGet(connectorCall({ tool, status: 'running', args: { method: 'get' } }))).toBe(true);
  expect(isGet(connectorCall({ tool, status: 'running', args: { method: 'list' } }))).toBe(false);
});
