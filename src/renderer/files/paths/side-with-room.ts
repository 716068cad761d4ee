const MENU_PX = 400;

/** Returns on which side of its trigger a path picker opens. It stays there, however many rows it gets. */
export function sideWithRoom(trigger: Element): 'below' | 'above' {
  const { top, bottom } = trigger.getBoundingClientRect();
  const below = innerHeight - bottom;
  return below >= MENU_PX || below >= top ? 'below' : 'above';
}
