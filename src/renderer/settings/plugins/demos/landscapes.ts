import hillBg from './landscape-hill.png';
import mountainBg from './landscape-mountain.png';
import openRoadBg from './landscape-open-road.png';
import plainsBg from './landscape-plains.png';
import tetonBg from './landscape-teton.png';

const DEMO_BACKGROUND: ReadonlyMap<string, string> = new Map([
  ['x', tetonBg],
  ['github', mountainBg],
  ['google', hillBg],
  ['linear', openRoadBg],
]);
const GENERIC_BACKGROUNDS = [hillBg, mountainBg, openRoadBg, plainsBg, tetonBg];

/** Returns the landscape of a plug-in, always the same one. */
export function backgroundForSlug(slug: string): string {
  const sum = slug.split('').reduce((total, unit) => total + unit.charCodeAt(0), 0);
  return DEMO_BACKGROUND.get(slug) ?? (GENERIC_BACKGROUNDS[sum % GENERIC_BACKGROUNDS.length] as string);
}

const POSITIONS: ReadonlyMap<string, string> = new Map([
  [mountainBg, 'center 75%'],
  [plainsBg, 'center 35%'],
  [openRoadBg, 'center 45%'],
  [tetonBg, 'center 35%'],
]);

/** Returns which part of a landscape shows in a wide, low frame. */
export const backgroundPositionFor = (background: string): string => POSITIONS.get(background) ?? 'center top';
