/*
 * Describes running a shell command in two versions that take the same input but report output
 * differently. The first gives a separate tail for stdout and stderr; the second gives one list of
 * segments marked with their channel. In both, the command ends as exited, timed out or cancelled,
 * and just the first of these has an exit code.
 */
import { nullable } from '@vorn/gateway-api/wire';
import { z } from '@vorn/gateway-api/z';
import { count, type OperationVersion, variant } from './record-parts';

export const BashCommandSchema = z.string();
export const OutputChannelSchema = z.enum(['stdout', 'stderr']);

/**
 * Don't compare `total_bytes` with `tail.length`, which counts UTF-16 units: "é" has length 1 but
 * takes two bytes in UTF-8.
 */
export const OutputTailV1Schema = z.strictObject({ tail: z.string(), total_bytes: count });

export const ProcBashExitedV1Schema = variant('exited', {
  exit_code: z.number(),
  stdout: OutputTailV1Schema,
  stderr: OutputTailV1Schema,
});
export const ProcBashTimedOutV1Schema = variant('timed_out', {
  after_secs: z.number(),
  stdout: OutputTailV1Schema,
  stderr: OutputTailV1Schema,
});
export const ProcBashCancelledV1Schema = variant('cancelled', {
  stdout: OutputTailV1Schema,
  stderr: OutputTailV1Schema,
});

/**
 * Keeps the order between the channels, which two separate tails can't show: output, an error,
 * then more output make three segments.
 */
export const OutputSegmentV2Schema = z.strictObject({ channel: OutputChannelSchema, text: z.string() });
export const OutputRingV2Schema = z.strictObject({
  /** In the order in which they came. The oldest are dropped first. */
  segments: z.array(OutputSegmentV2Schema),
  stdout_total_bytes: count,
  stderr_total_bytes: count,
  truncated: z.boolean(),
});

export const ProcBashExitedV2Schema = variant('exited', { exit_code: z.number(), output: OutputRingV2Schema });
export const ProcBashTimedOutV2Schema = variant('timed_out', { after_secs: z.number(), output: OutputRingV2Schema });
export const ProcBashCancelledV2Schema = variant('cancelled', { output: OutputRingV2Schema });

export function procBashVersions(): OperationVersion[] {
  // Zero and negative timeouts are refused, but fractions such as 0.5 pass, and so does null.
  const input = z.strictObject({ command: BashCommandSchema, timeout_secs: nullable(z.number().gt(0)) });
  return [
    {
      input,
      result: z.discriminatedUnion('variant', [
        ProcBashExitedV1Schema,
        ProcBashTimedOutV1Schema,
        ProcBashCancelledV1Schema,
      ]),
    },
    {
      input,
      result: z.discriminatedUnion('variant', [
        ProcBashExitedV2Schema,
        ProcBashTimedOutV2Schema,
        ProcBashCancelledV2Schema,
      ]),
    },
  ];
}
