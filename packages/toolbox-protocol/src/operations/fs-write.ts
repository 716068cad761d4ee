import { z } from '@vorn/gateway-api/z';
import { nullableReadToken } from './fs-shared';
import { count, type OperationVersion, variant } from './record-parts';

export const FsWriteWrittenV1Schema = variant('written', {
  /** Absolute. */
  path: z.string(),
  bytes: count,
  lines: count,
  read_token: nullableReadToken,
});
/** Nothing was written: the file is no longer the one that was read, or it exists and never was. */
export const FsWriteStaleReadV1Schema = variant('stale_read', { current_token: nullableReadToken });

export const FsWriteResultV1Schema = z.discriminatedUnion('variant', [
  FsWriteWrittenV1Schema,
  FsWriteStaleReadV1Schema,
]);

export const FsWriteResultSchema = FsWriteResultV1Schema.transform((wire) => {
  if (wire.variant === 'stale_read') return { variant: wire.variant, currentToken: wire.current_token };
  return {
    variant: wire.variant,
    path: wire.path,
    bytes: wire.bytes,
    lines: wire.lines,
    /** The token of the file as written. */
    readToken: wire.read_token,
  };
});
export type FsWriteResult = z.infer<typeof FsWriteResultSchema>;

export function fsWriteVersions(): OperationVersion[] {
  return [
    {
      version: 1,
      input: z.strictObject({
        path: z.string(),
        content: z.string(),
        append: z.boolean().default(false),
        expected_read_token: nullableReadToken,
        /** Replaces an existing file that nobody has read. */
        overwrite_unread: z.boolean().default(false),
      }),
      result: FsWriteResultV1Schema,
    },
  ];
}
