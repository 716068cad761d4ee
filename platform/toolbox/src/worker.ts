import { parentPort } from 'node:worker_threads';
import { type OperationRequest, runOperation } from './engine';

export type ToWorker = { id: number; request: OperationRequest } | { id: number; cancel: true };

export interface FromWorker {
  id: number;
  output?: string;
  terminal?: string;
}

const running = new Map<number, AbortController>();

parentPort?.on('message', (message: ToWorker) => {
  if ('cancel' in message) running.get(message.id)?.abort();
  else void answer(message.id, message.request);
});

async function answer(id: number, request: OperationRequest): Promise<void> {
  const send = (message: Omit<FromWorker, 'id'>) => parentPort?.postMessage({ id, ...message });
  const abort = new AbortController();
  running.set(id, abort);
  const outcome = await runOperation(request, {
    signal: abort.signal,
    gatewayUrl: null,
    output: (channel, output) => send({ output: JSON.stringify({ type: 'operation.output', channel, output }) }),
  });
  running.delete(id);
  send({ terminal: JSON.stringify(outcome) });
}
