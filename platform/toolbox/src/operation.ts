import type { Field } from './input';

/** What an operation gets besides its input. */
export interface OperationContext {
  /** The folder to which relative paths refer. "~" stands for the home folder. */
  workdir: string;
  /** Aborted when the caller no longer wants the answer. */
  signal: AbortSignal;
  /** Sends output while the operation is running. Operations with much output wait for the returned promise. */
  output(channel: string, text: string): void | Promise<void>;
  /** The gateway that sent the request, for uploading files to it; null for a request of the application itself. */
  gatewayUrl: string | null;
}

/** A result. Its members have the names of the protocol. */
export type OperationResult = { variant: string };

export interface Operation<Input = unknown, Result extends OperationResult = OperationResult> {
  name: string;
  version: number;
  input: Field<Input>;
  run(input: Input, context: OperationContext): Promise<Result>;
}

/** Defines an operation. It infers the types of `run` from `input`, which must be a separate constant for this. */
export function defineOperation<Input, Result extends OperationResult>(operation: Operation<Input, Result>) {
  return operation;
}

/** An error that ends a request. If the operation has a result for a case, that is returned instead. */
export class OperationError extends Error {
  constructor(
    readonly code: 'unknown_operation' | 'invalid_input' | 'refused' | 'cancelled' | 'internal_error',
    message: string,
  ) {
    super(message);
  }
}
