import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { systemClock } from '../clock';
import { ToolboxInvoker } from './invoker';
import { createVersionProbe, findToolboxProgram, spawnToolbox } from './program';
import { ToolboxSupervisor } from './supervisor';

export interface ToolboxOptions {
  /** Holds the toolbox's program and module. */
  dir: string;
  env: NodeJS.ProcessEnv;
  /** Keeps the toolbox's own lines for bug reports. */
  recordLine?(line: string): void;
}

/** The two ways in which this machine serves as a device: for the agent, and for the pages' own reads. */
export function createToolbox({ dir, env, recordLine }: ToolboxOptions) {
  const program = findToolboxProgram(dir, env);
  const logAs = (prefix: string) => (line: string) => {
    recordLine?.(line);
    console.info(prefix, line);
  };
  return {
    supervisor: new ToolboxSupervisor({
      clock: systemClock,
      spawnToolbox: () => spawnToolbox(program),
      onLog: logAs('[toolbox]'),
    }),
    invoker: new ToolboxInvoker({
      clock: systemClock,
      loadModule: () => import(/* @vite-ignore */ pathToFileURL(join(dir, 'module.js')).href),
      onLog: logAs('[toolbox-invoke]'),
    }),
    probeVersion: createVersionProbe(program),
  };
}
