import { systemClock } from '@vorn/gateway-api/clock';
import { recordToolboxLine } from '../bug-reports/log-capture';
import { loadToolboxModule, ToolboxInvoker } from './invoker';
import { createVersionProbe, spawnToolbox, type ToolboxProgram } from './program';
import { ToolboxSupervisor } from './supervisor';

export interface ToolboxOptions {
  program: ToolboxProgram;
  /** Resolves when the PATH of the user's shell is set. Program and module need it to find the user's programs. */
  hydrateShellPath(): Promise<void>;
}

/** The toolbox's two parts: a program through which the agent uses this machine, and a module for the pages' reads. */
export function createToolbox({ program, hydrateShellPath }: ToolboxOptions) {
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
        return loadToolboxModule(program.module);
      },
      onLog: (line) => recordToolboxLine('[toolbox-invoke]', line),
    }),
    probeToolboxVersion: createVersionProbe(program),
  };
}
