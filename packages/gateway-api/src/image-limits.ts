/** Pixels of the longer side of a picture that is prepared for upload. */
export const IMAGE_MAX_DIMENSION = 2048;
export const IMAGE_JPEG_QUALITY = 0.85;
/** The largest picture that a message may carry, once encoded. */
export const IMAGE_MAX_UPLOAD_BYTES = 5 * 1024 * 1024;

export function fitImageDimensions(width: number, height: number) {
  const longest = Math.max(width, height);
  if (longest <= IMAGE_MAX_DIMENSION) return { width, height };
  // A very long and thin picture keeps at least a line.
  const scale = (side: number) => Math.max(1, Math.round((side * IMAGE_MAX_DIMENSION) / longest));
  return { width: scale(width), height: scale(height) };
}
