// Times a request to this machine's toolbox and a system command in turn, and prints both lists of milliseconds. It
// runs in a process of its own, since programs start more slowly from a process with much memory.
import { spawnSync } from 'node:child_process';
import { Invocation } from '../../out/toolbox/module.js';

const RUNS = 15;

const { request, command } = JSON.parse(process.argv[2]);
const [program, ...args] = command;
const toolbox = [];
const system = [];
for (let run = 0; run <= RUNS; run++) {
  const start = performance.now();
  const line = await new Invocation().run(JSON.stringify(request), () => {});
  const middle = performance.now();
  const { status } = spawnSync(program, args, { cwd: request.workdir, stdio: 'ignore' });
  const end = performance.now();
  const { result } = JSON.parse(line);
  if (!result || status !== 0) throw new Error(`${result ? command.join(' ') : line} failed`);
  if (run === 0) continue; // the first run starts the toolbox's thread and reads the disk
  toolbox.push(middle - start);
  system.push(end - middle);
}
console.log(JSON.stringify({ toolbox, system }));
process.exit();
