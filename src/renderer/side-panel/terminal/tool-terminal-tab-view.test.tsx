import type { ChatMessage } from '@vorn/client-core/feed/chat-message';
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { idOf } from '@vorn/client-core/threads/test-threads';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useStore } from '../../store/app-store';
import { openTestWindow } from '../../store/test-window';
import { running, sampleCall } from '../../tools/sample-tool-scope';
import { ToolTerminalTabView } from './tool-terminal-tab-view';
import '../../styles/app.css';

const THREAD = idOf(1);

test('shows a command of a thread at full height, and how it ended', async () => {
  const { setDomain } = openTestWindow({ store: useStore });
  const know = (...toolCalls: ToolCallInfo[]) => {
    const kind = { type: 'tool', toolCalls, agentMessage: null } as const;
    const message: ChatMessage = { id: 'm', kind, content: '', threadId: THREAD, timestamp: new Date(0), seq: 1 };
    setDomain({ messagesByThread: new Map([[THREAD, new Map([['m', message]])]]) });
  };
  const output = Array.from({ length: 300 }, (_, index) => `line ${index}`).join('\n');
  const call = sampleCall('bash', { command: 'make' }, { result: output });
  await page.viewport(500, 500);
  await render(
    <div className="flex h-[480px] flex-col">
      <ToolTerminalTabView threadId={THREAD} toolUseId={call.toolUseId} />
    </div>,
  );
  await expect.element(page.getByRole('status', { name: 'Loading' })).toBeInTheDocument();
  know(sampleCall('bash'));
  await expect.element(page.getByText("This command's output is no longer available.")).toBeVisible();
  know(sampleCall('bash'), { ...call, ...running });
  await expect.element(page.getByText('Running...')).toBeVisible();

  const ended = { type: 'bash', exitCode: 3, outputTruncated: false, durationMs: 5 } as const;
  const channels = { stdout: null, stderr: null, stdoutTotalBytes: null, stderrTotalBytes: null };
  know({ ...call, resultMetadata: { ...ended, ...channels } });
  const end = page.getByText('Exit code: 3');
  await expect.element(end).toBeInViewport();
  const box = document.querySelector('.overflow-y-auto') as HTMLElement;
  expect(box.scrollHeight).toBeGreaterThan(5000);
  expect(box.getBoundingClientRect().bottom).toBeLessThanOrEqual(end.element().getBoundingClientRect().top);
});
