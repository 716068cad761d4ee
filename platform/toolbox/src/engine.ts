import { text, whole } from './input';
import { type Operation, type OperationContext, OperationError, type OperationResult } from './operation';
import { fsList2 } from './operations/fs-list';
import { fsRead3 } from './operations/fs-read';
import { gitState1 } from './operations/git-state';
import { procBash2 } from './operations/proc-bash';

/** Every operation is a file of its own in operations/ and is added here. */
const ALL: Operation[] = [fsList2, fsRead3, gitState1, procBash2];

const OPERATIONS = new Map(ALL.map((operation) => [keyOf(operation), operation]));

/** What this toolbox can do, each as its name, ":" and the version. */
export const operationKeys = [...OPERATIONS.keys()];

/** As it comes from outside; its members are checked before use. */
export interface OperationRequest {
  operation: string;
  version: number;
  workdir: string;
  input: unknown;
}

export type OperationOutcome = { result: OperationResult } | { error: { code: string; message: string } };

/** Carries out one request; whatever goes wrong with it is part of the answer. */
export async function runOperation(
  request: OperationRequest,
  context: Omit<OperationContext, 'workdir'>,
): Promise<OperationOutcome> {
  try {
    const name = text(request.operation, 'operation');
    const version = whole()(request.version, 'version');
    const workdir = text(request.workdir, 'workdir');
    const operation = OPERATIONS.get(keyOf({ name, version }));
    if (!operation) throw new OperationError('unknown_operation', `This toolbox does not know ${name} v${version}`);
    const input = operation.input(request.input, 'input');
    return { result: await operation.run(input, { ...context, workdir }) };
  } catch (error) {
    if (context.signal.aborted) return { error: { code: 'cancelled', message: 'The operation was cancelled' } };
    const code = error instanceof OperationError ? error.code : 'internal_error';
    return { error: { code, message: error instanceof Error ? error.message : String(error) } };
  }
}

function keyOf({ name, version }: { name: string; version: number }): string {
  return `${name}:${version}`;
}
