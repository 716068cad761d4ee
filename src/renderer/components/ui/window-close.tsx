import { X } from 'lucide-react';
import { IconButton } from './controls/icon-button';

const isDrawn = !desktopBridge.hasTitleBar;

/** The width that bars at the window's top edge leave free at their right end. */
export const WINDOW_CLOSE_AREA_PX = isDrawn ? 36 : 0;

/** A close button above every screen, for windows without a title bar. */
export function LinuxWindowClose() {
  if (!isDrawn) return null;
  const close = () => desktopBridge.closeWindow().catch((error) => console.error('[window] it was not closed:', error));
  return (
    <div className="h-band z-dialog pointer-events-none fixed top-0 right-0 flex items-center pr-2">
      <IconButton icon={X} aria-label="Close window" onClick={close} className="pointer-events-auto" />
    </div>
  );
}
