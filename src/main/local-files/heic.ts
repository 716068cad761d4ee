import { execFile } from 'node:child_process';
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { IMAGE_JPEG_QUALITY, IMAGE_MAX_DIMENSION } from '@vorn/gateway-api/image-limits';
import type { TranscodeHeicResult } from '@vorn/shared/bridge';
import { messageOf } from '@vorn/shell/message-of';

const SIPS_JPEG_QUALITY = String(Math.round(IMAGE_JPEG_QUALITY * 100));

/** Converts a HEIC photo to JPEG. Only macOS has a decoder for it. */
export async function transcodeHeic(
  bytes: Uint8Array,
  platform: NodeJS.Platform = process.platform,
): Promise<TranscodeHeicResult> {
  if (platform !== 'darwin') return { ok: false, reason: 'HEIC images are only supported on macOS' };
  try {
    return { ok: true, bytes: await transcodeHeicToJpeg(bytes), mimeType: 'image/jpeg' };
  } catch (error) {
    return { ok: false, reason: messageOf(error) || 'HEIC decode failed' };
  }
}

async function transcodeHeicToJpeg(bytes: Uint8Array) {
  const folder = await mkdtemp(join(tmpdir(), 'vorn-heic-'));
  try {
    const [input, output] = [join(folder, 'in.heic'), join(folder, 'out.jpg')];
    await writeFile(input, bytes);
    const format = ['-s', 'format', 'jpeg', '-s', 'formatOptions', SIPS_JPEG_QUALITY];
    await promisify(execFile)('sips', [...format, '-Z', String(IMAGE_MAX_DIMENSION), input, '--out', output]);
    return await readFile(output);
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}
