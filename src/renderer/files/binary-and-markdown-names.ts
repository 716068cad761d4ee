import { SEPARATORS } from '@vorn/gateway-api/paths';
import { trimTrailing } from '@vorn/gateway-api/trim';

const ARCHIVES = 'zip tar gz tgz bz2 xz zst 7z rar jar deb rpm apk dmg iso msi';
const PROGRAMS = 'exe dll so dylib a o wasm class pyc node';
const SOUNDS_AND_FILMS = 'mp3 mp4 m4a mov avi mkv wav flac ogg webm';
const FONTS = 'woff woff2 ttf otf eot';
const OTHERS = 'sqlite db icns psd';
const UNDRAWABLE_IMAGES = 'tiff tif heic heif';
const BINARY_EXTENSIONS = new Set(
  [ARCHIVES, PROGRAMS, SOUNDS_AND_FILMS, FONTS, OTHERS, UNDRAWABLE_IMAGES].flatMap((group) => group.split(' ')),
);

/** Whether a file's name tells that it holds no text. */
export function looksBinary(name: string) {
  const dot = name.lastIndexOf('.');
  return dot > 0 && BINARY_EXTENSIONS.has(name.slice(dot + 1).toLowerCase());
}

export const isMarkdownPath = (path: string) => /\.(md|markdown)$/i.test(trimTrailing(path, SEPARATORS));
