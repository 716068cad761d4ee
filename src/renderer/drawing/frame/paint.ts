export interface Size {
  width: number;
  height: number;
}

export interface Box extends Size {
  x: number;
  y: number;
}

/** What people see of a drawing, in pixels of their screen. */
export interface View extends Size {
  /** The part in view of a drawing that is too large for one picture. */
  part?: Box;
}

/** The longer side of a picture that shows until there is a sharp one. */
export const ROUGH_PX = 800;

/** Draws something `scale` times as large as people see it, with the point `x`, `y` in the upper left corner. */
type Draw = (context: CanvasRenderingContext2D, scale: number, x: number, y: number) => unknown;

/** Returns a picture as an SVG element. Around the part in view, it is rough. */
export async function paint({ width, height, part }: View, draw: Draw): Promise<string> {
  const picture = async (box: Box, scale: number, hole?: Box) => {
    const context = openCanvas(box.width * scale, box.height * scale);
    await draw(context, scale, box.x * scale, box.y * scale);
    if (hole) context.clearRect(hole.x * scale, hole.y * scale, hole.width * scale, hole.height * scale);
    const { canvas } = context;
    return `<image x="${box.x}" y="${box.y}" width="${canvas.width / scale}" height="${canvas.height / scale}" href="${canvas.toDataURL()}"/>`;
  };
  const whole = { x: 0, y: 0, width, height };
  const pictures = [await picture(whole, part ? ROUGH_PX / Math.max(width, height) : 1, part)];
  if (part?.width && part.height) pictures.push(await picture(part, 1));
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" preserveAspectRatio="none">${pictures.join('')}</svg>`;
}

export function openCanvas(width: number, height: number) {
  const canvas = Object.assign(document.createElement('canvas'), {
    width: Math.ceil(width),
    height: Math.ceil(height),
  });
  // Else the browser would draw in the process that all windows share.
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('There is no canvas to draw on.');
  return context;
}
