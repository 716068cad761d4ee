import { nullable, nullableString } from '@vorn/gateway-api/wire';
import { z } from '@vorn/gateway-api/z';
import { FsPathNotFoundV1Schema } from './fs-shared';
import { count, countFromOne, type OperationVersion, variant } from './record-parts';

export const FsGrepOutputModeV1Schema = z.enum(['content', 'files_with_matches', 'count']);

export const FsGrepMatchesV1Schema = variant('matches', {
  output: z.string(),
  /** Whether the toolbox's own limit has cut the output. `head_limit` doesn't count. */
  truncated: z.boolean(),
});
export const FsGrepNoMatchesV1Schema = variant('no_matches', {});
export const FsGrepNotFoundV1Schema = variant('not_found', {});

export function fsGrepVersions(): OperationVersion[] {
  const input = z.strictObject({
    pattern: z.string(),
    /** Lines before and after each match. */
    context: count,
    /** Matched against the names of files. */
    file_pattern: nullableString,
    /** The maximum number of output lines. */
    head_limit: nullable(countFromOne),
    ignore_case: z.boolean().default(false),
    output_mode: FsGrepOutputModeV1Schema.default('content'),
    /** The working directory when absent. */
    path: nullableString,
    respect_gitignore: z.boolean().default(true),
  });
  return [
    {
      input,
      result: z.discriminatedUnion('variant', [FsGrepMatchesV1Schema, FsGrepNoMatchesV1Schema, FsGrepNotFoundV1Schema]),
    },
    {
      input,
      result: z.discriminatedUnion('variant', [FsGrepMatchesV1Schema, FsGrepNoMatchesV1Schema, FsPathNotFoundV1Schema]),
    },
  ];
}
