/*
 * Starts a gateway from command-line options, prints its port as a line of JSON, and closes it on
 * a signal. A supervised gateway also closes when its standard input ends.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { PORT_TAKEN } from './owner-key.mjs';
import { startGateway } from './start-gateway';

const toolbox = join(import.meta.dirname, '../toolbox/index.js');
if (!existsSync(toolbox))
  console.error('There are no cloud workers until the toolbox is built: node scripts/build.mjs toolbox');

const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '8080' },
    data: { type: 'string', default: 'memory' },
    empty: { type: 'boolean', default: false },
    supervised: { type: 'boolean', default: false },
  },
});

const gateway = await startGateway({
  port: Number(values.port),
  data: values.data,
  samples: !values.empty,
  transcriber: process.env.VORN_TRANSCRIBER,
  toolbox: existsSync(toolbox) ? toolbox : undefined,
}).catch((error) => {
  // A supervisor learns from this exit code that the port is taken; other failures end with 1.
  if (values.supervised && error.code === 'EADDRINUSE') process.exit(PORT_TAKEN);
  console.error(`The gateway can't start: ${error.message}`);
  process.exit(1);
});
console.log(JSON.stringify({ port: gateway.port }));

async function end() {
  await gateway.close();
  process.exit();
}
process.on('SIGINT', end);
process.on('SIGTERM', end);
// The stream has to flow, hence `resume`, or its end would go unnoticed.
if (values.supervised) process.stdin.resume().once('end', end);
