import type { ChatMessage, ChatMessageKind } from '@vorn/client-core/feed/chat-message';
import { SampleToolScope } from '../../tools/sample-tool-scope';
import { ArchivedNotice } from '../archived-notice';
import { MessageRow } from './message-row';

export const title = 'What happens to a conversation';

const row = (kind: ChatMessageKind, content: string, modelId?: string): ChatMessage => ({
  id: content,
  kind,
  content,
  threadId: 'sample',
  timestamp: new Date(0),
  seq: 1,
  modelId,
});

const ROWS = [
  row({ type: 'status', kind: 'notification', source: 'timer' }, 'Timer fired'),
  row({ type: 'status', kind: 'notification', source: 'automation_outcome' }, 'Automation finished'),
  row({ type: 'status', kind: 'notification', source: 'job' }, 'Job finished'),
  row({ type: 'status', kind: 'compacted' }, 'Context compacted'),
  row({ type: 'status', kind: 'cancelled' }, 'Cancelled'),
  row({ type: 'error' }, 'Error: The harbour office did not answer within five minutes, and neither did its machine.'),
];

export default function MessageRowSamples() {
  return (
    <SampleToolScope>
      <div className="flex w-full flex-col gap-2">
        <MessageRow rowKey="m:" sources={[row({ type: 'agent' }, '', 'Ouzel 3')]} {...LOOK} />
        {ROWS.map((message) => (
          <MessageRow key={message.id} rowKey="s:" sources={[message]} {...LOOK} />
        ))}
        <ArchivedNotice threadId="sample" />
      </div>
    </SampleToolScope>
  );
}

const LOOK = { collapsed: false, isHistory: true, metrics: undefined };
