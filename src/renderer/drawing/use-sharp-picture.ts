import { type RefObject, useEffect, useState } from 'react';
import { drawSvg } from './draw-svg';
import { svgBehind } from './originals';

/** A drawing is made anew once people rest for so long. */
const REST_MS = 150;

const pixelsBetween = (from: number, to: number) =>
  Math.round(to * devicePixelRatio) - Math.round(from * devicePixelRatio);

/**
 * Returns the address of a picture that is as sharp as the screen: the part of an SVG that is in view is drawn anew in
 * its size there. Until then, people see the old picture stretched.
 */
export function useSharpPicture(
  src: string,
  box: RefObject<HTMLElement | null>,
  image: RefObject<HTMLImageElement | null>,
): string {
  const [sharp, setSharp] = useState({ src, address: src });
  useEffect(() => {
    const svg = svgBehind(src);
    const { current: view } = box;
    const { current: picture } = image;
    if (!svg || !view || !picture) return;
    let address = '';
    let isBusy = false;
    let isOver = false;
    let timer: ReturnType<typeof setTimeout>;
    const soon = () => {
      clearTimeout(timer);
      timer = setTimeout(() => (isBusy ? soon() : void draw()), REST_MS);
    };
    const draw = async () => {
      const { left, top, right, bottom } = view.getBoundingClientRect();
      const whole = picture.getBoundingClientRect();
      const pixels = [pixelsBetween(whole.left, whole.right), pixelsBetween(whole.top, whole.bottom)] as const;
      const x = Math.max(0, (left - whole.left) / whole.width);
      const y = Math.max(0, (top - whole.top) / whole.height);
      const width = Math.min(1, (right - whole.left) / whole.width) - x;
      const height = Math.min(1, (bottom - whole.top) / whole.height) - y;
      if (!(width > 0 && height > 0)) return; // nothing of it is in view
      isBusy = true;
      const drawn = await drawSvg(svg, { x, y, width, height, pixels }).catch(() => null);
      isBusy = false;
      if (!drawn || isOver) return;
      URL.revokeObjectURL(address);
      address = URL.createObjectURL(drawn);
      setSharp({ src, address });
    };
    const sizes = new ResizeObserver(soon);
    sizes.observe(view);
    sizes.observe(picture);
    view.addEventListener('scroll', soon);
    return () => {
      isOver = true;
      clearTimeout(timer);
      sizes.disconnect();
      view.removeEventListener('scroll', soon);
      URL.revokeObjectURL(address);
    };
  }, [src, box, image]);
  return sharp.src === src ? sharp.address : src;
}
