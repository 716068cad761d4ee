import { X } from 'lucide-react';
import { IconButton } from './controls/icon-button';

const isDrawn = !desktopBridge.hasTitleBar;

/** What lies along the window's top edge leaves so many pixels free at its right end. */
export const WINDOW_CLOSE_AREA_PX = isDrawn ? 36 : 0;

/** Above every screen, where windows have no title bar to close them by. */
export function LinuxWindowClose() {
  if (!isDrawn) return null;
  const close = () => desktopBridge.closeWindow().catch((error) => console.error('[window] it was not closed:', error));
  return (
    <div className="h-band z-dialog pointer-events-none fixed top-0 right-0 flex items-center pr-2">
      <IconButton icon={X} aria-label="Close window" onClick={close} className="pointer-events-auto" />
    </div>
  );
}
