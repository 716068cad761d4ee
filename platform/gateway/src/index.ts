import { parseArgs } from 'node:util';
import { startGateway } from './server';

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '8080' },
    data: { type: 'string', default: 'memory' },
    supervised: { type: 'boolean', default: false },
  },
});

const gateway = await startGateway({ port: Number(values.port), data: values.data });
console.log(JSON.stringify({ port: gateway.port }));

async function end() {
  await gateway.close();
  process.exit();
}
process.once('SIGINT', end);
process.once('SIGTERM', end);
if (values.supervised) process.stdin.resume().once('end', end);
