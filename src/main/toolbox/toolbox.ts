import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { systemClock } from '@vorn/gateway-api/clock';
import { logToolbox } from '../log-capture';
import { ToolboxInvoker } from './invoker';
import { createVersionProbe, findToolboxProgram, spawnToolbox } from './program';
import { ToolboxSupervisor } from './supervisor';

export interface ToolboxOptions {
  /** Holds the toolbox's program and module. */
  dir: string;
  env: NodeJS.ProcessEnv;
  /** Both ways run the user's programs: they wait for the PATH to those. */
  hydrateShellPath(): Promise<void>;
}

/** The two ways in which this machine serves as a device: for the agent, and for the pages' own reads. */
export function createToolbox({ dir, env, hydrateShellPath }: ToolboxOptions) {
  const program = findToolboxProgram(dir, env);
  return {
    supervisor: new ToolboxSupervisor({
      clock: systemClock,
      async spawnToolbox() {
        await hydrateShellPath();
        return spawnToolbox(program);
      },
      onLog: (line) => logToolbox('[toolbox]', line),
    }),
    invoker: new ToolboxInvoker({
      clock: systemClock,
      async loadModule() {
        await hydrateShellPath();
        return import(/* @vite-ignore */ pathToFileURL(join(dir, 'module.js')).href);
      },
      onLog: (line) => logToolbox('[toolbox-invoke]', line),
    }),
    probeVersion: createVersionProbe(program),
  };
}
