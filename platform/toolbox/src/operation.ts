import type { Field } from './input';

/** What an operation is given besides its input. */
export interface OperationContext {
  /** The folder that relative paths start from; "~" is the home folder. */
  workdir: string;
  /** Aborted when the caller no longer wants the answer. */
  signal: AbortSignal;
  /** Hands over output while the operation still runs. Whoever has much of it waits until this piece is on its way. */
  output(channel: string, text: string): void | Promise<void>;
  /** The gateway that asks, for files that travel to it beside the answer; null when the application itself asks. */
  gatewayUrl: string | null;
}

/** One record of the operation's result union, member names as on the wire. */
export type OperationResult = { variant: string };

export interface Operation<Input = unknown, Result extends OperationResult = OperationResult> {
  name: string;
  version: number;
  input: Field<Input>;
  run(input: Input, context: OperationContext): Promise<Result>;
}

/** Lets `run` take its types from `input`, which must be a constant of its own for that. */
export function defineOperation<Input, Result extends OperationResult>(operation: Operation<Input, Result>) {
  return operation;
}

/** A request that cannot be carried out. Whatever the result union has a record for is a result, not an error. */
export class OperationError extends Error {
  constructor(
    readonly code: 'unknown_operation' | 'invalid_input' | 'refused' | 'cancelled' | 'internal_error',
    message: string,
  ) {
    super(message);
  }
}
