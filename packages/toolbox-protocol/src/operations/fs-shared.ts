import { nullable, nullableString } from '@vorn/gateway-api/wire';
import { z } from '@vorn/gateway-api/z';
import { variant } from './record-parts';

/** Identifies one state of one file. */
export const ReadTokenSchema = z.string();
export const nullableReadToken = nullable(ReadTokenSchema);

/** For a link, this is the type of what it leads to. */
export const FileTypeV1Schema = z.enum(['file', 'directory', 'other']);

export const ContentKindV1Schema = z.enum(['text', 'binary']);

export const ContentSniffV1Schema = z.strictObject({ kind: ContentKindV1Schema, mime_guess: nullableString });

export const FsPathNotFoundV1Schema = variant('not_found', { path: z.string() });
export const FsPathNotADirectoryV1Schema = variant('not_a_directory', { path: z.string() });
