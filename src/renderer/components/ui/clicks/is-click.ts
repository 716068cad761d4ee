/** Whether the pointer is so close to where it was pressed that people mean a click. Hands move a little meanwhile. */
export const isClick = (press: MouseEvent, release: MouseEvent) =>
  Math.hypot(release.clientX - press.clientX, release.clientY - press.clientY) <= 10;
