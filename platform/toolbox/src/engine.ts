import { text, whole } from './input';
import { type Operation, type OperationContext, OperationError, type OperationResult } from './operation';
import { fsDelete1 } from './operations/fs-delete';
import { fsFetch1 } from './operations/fs-fetch';
import { fsList2 } from './operations/fs-list';
import { fsMkdir1 } from './operations/fs-mkdir';
import { fsRead3 } from './operations/fs-read';
import { fsRename1 } from './operations/fs-rename';
import { fsSearch1 } from './operations/fs-search';
import { fsStat3 } from './operations/fs-stat';
import { fsWrite1 } from './operations/fs-write';
import { gitCommitInfo1 } from './operations/git-commit-info';
import { gitDiff1 } from './operations/git-diff';
import { gitLogPage2 } from './operations/git-log-page';
import { gitShowFile1 } from './operations/git-show-file';
import { gitState1 } from './operations/git-state';
import { gitWorkingTree1 } from './operations/git-working-tree';
import { procBash2 } from './operations/proc-bash';
import { systemReason } from './system-errors';

/** All operations. Each has a file of its own in `operations`. */
const ALL: Operation[] = [
  fsDelete1,
  fsFetch1,
  fsList2,
  fsMkdir1,
  fsRead3,
  fsRename1,
  fsSearch1,
  fsStat3,
  fsWrite1,
  gitCommitInfo1,
  gitDiff1,
  gitLogPage2,
  gitShowFile1,
  gitState1,
  gitWorkingTree1,
  procBash2,
];

const OPERATIONS = new Map(ALL.map((operation) => [keyOf(operation), operation]));

/** The operations that this toolbox supports, in a form like "fs.read:3". */
export const operationKeys = [...OPERATIONS.keys()];

/** A request from outside. Its members are checked before use. */
export interface OperationRequest {
  operation: string;
  version: number;
  workdir: string;
  input: unknown;
}

export type OperationOutcome = { result: OperationResult } | { error: { code: string; message: string } };

/** Carries out a request. Never rejects: an error is part of the answer. */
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
    const reason = systemReason(error);
    if (reason) return { error: { code: 'refused', message: reason } };
    const code = error instanceof OperationError ? error.code : 'internal_error';
    return { error: { code, message: error instanceof Error ? error.message : String(error) } };
  }
}

function keyOf({ name, version }: { name: string; version: number }): string {
  return `${name}:${version}`;
}
