import { systemClock } from '@vorn/gateway-api/clock';
import { recordToolboxLine } from '../bug-reports/log-capture';
import { loadToolboxModule, ToolboxInvoker } from './invoker';
import { createVersionProbe, findToolboxProgram, spawnToolbox } from './program';
import { ToolboxSupervisor } from './supervisor';

export interface ToolboxOptions {
  /** The folder of the toolbox's program and module. */
  dir: string;
  env: NodeJS.ProcessEnv;
  /** Resolves when the PATH of the user's shell is set. Program and module need it to find the user's programs. */
  hydrateShellPath(): Promise<void>;
}

/** The toolbox's two parts: a program through which the agent uses this machine, and a module for the pages' reads. */
export function createToolbox({ dir, env, hydrateShellPath }: ToolboxOptions) {
  const program = findToolboxProgram(dir, env);
  return {
    supervisor: new ToolboxSupervisor({
      clock: systemClock,
      async spawnToolbox() {
        await hydrateShellPath();
        return spawnToolbox(program);
      },
      onLog: (line) => recordToolboxLine('[toolbox]', line),
    }),
    invoker: new ToolboxInvoker({
      clock: systemClock,
      async loadModule() {
        await hydrateShellPath();
        return loadToolboxModule(dir);
      },
      onLog: (line) => recordToolboxLine('[toolbox-invoke]', line),
    }),
    probeToolboxVersion: createVersionProbe(program),
  };
}
