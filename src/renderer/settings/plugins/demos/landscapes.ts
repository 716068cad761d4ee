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

/** Always the same one for a plug-in. */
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

/** The part that a wide, low frame shows. */
export const backgroundPositionFor = (background: string): string => POSITIONS.get(background) ?? 'center top';
