import type { MouseEvent } from 'react';

/**
 * Whether a finger has made the click. To the browser, a finger is a pointer that rests where it taps. So a tap can press
 * a button that only shows under the pointer, and that nobody has seen there.
 */
export const isTap = ({ nativeEvent }: MouseEvent) => (nativeEvent as PointerEvent).pointerType === 'touch';
