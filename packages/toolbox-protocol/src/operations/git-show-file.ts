/*
 * Describes reading several files as they were at given commits. An answer has two levels: the
 * outer union says whether the repository could be read, and the inner one gives each file its own
 * outcome. One missing or binary file therefore does not spoil the others.
 */
import { z } from '@vorn/gateway-api/z';
import { GitNotARepoV1Schema, GitUnavailableV1Schema, pathInput } from './git-shared';
import { count, type OperationVersion, variant } from './record-parts';

export const GitShowFileFileV1Schema = variant('file', { oid: z.string(), content: z.string() });
export const GitShowFileUnknownCommitV1Schema = variant('unknown_commit', {});
export const GitShowFileNotFoundV1Schema = variant('not_found', {});
export const GitShowFileBinaryV1Schema = variant('binary', {});
export const GitShowFileTooLargeV1Schema = variant('too_large', {});
/** The files before this one used up the budget. Ask for it again with fewer others. */
export const GitShowFileOmittedV1Schema = variant('omitted', {});

export const GitShowFileEntryV1Schema = z.discriminatedUnion('variant', [
  GitShowFileFileV1Schema,
  GitShowFileUnknownCommitV1Schema,
  GitShowFileNotFoundV1Schema,
  GitShowFileBinaryV1Schema,
  GitShowFileTooLargeV1Schema,
  GitShowFileOmittedV1Schema,
]);

/**
 * Entries carry no file name, so a caller matches them by position: `entries[2]` answers
 * `files[2]`. Sorting or filtering them first breaks that link.
 */
export const GitShowFileFilesV1Schema = variant('files', {
  root: z.string(),
  /** One for each file, in the order in which they were asked for. */
  entries: z.array(GitShowFileEntryV1Schema),
});

export const GitShowFileResultV1Schema = z.discriminatedUnion('variant', [
  GitShowFileFilesV1Schema,
  GitNotARepoV1Schema,
  GitUnavailableV1Schema,
]);

/**
 * Needs no transform, since the member names are single words and read the same on both sides.
 */
export const GitShowFileResultSchema = GitShowFileResultV1Schema;
export type GitShowFileResult = z.infer<typeof GitShowFileResultSchema>;

export const GitShowFileSpecV1Schema = z.strictObject({ file: z.string(), oid: z.string().default('HEAD') });

/**
 * The default budget is 4 × 1024 × 1024 bytes for the whole request. With 100 files, that is about
 * 41,943 bytes for each on average.
 */
export function gitShowFileVersions(): OperationVersion[] {
  return [
    {
      version: 1,
      input: pathInput.extend({
        files: z.array(GitShowFileSpecV1Schema).min(1).max(100),
        content_budget_bytes: count.default(4_194_304),
      }),
      result: GitShowFileResultV1Schema,
    },
  ];
}
