import { useEffect, useEffectEvent } from 'react';
import { drawInTurn } from '../components/ui/draw-in-turn';
import { useNearViewport } from '../components/ui/near-viewport';

interface UndrawnProps {
  height: number;
  onNear: () => void;
}

/** Takes up the room of content that is drawn only once it comes near the view. */
export function Undrawn({ height, onNear }: UndrawnProps) {
  const [watched, isNear] = useNearViewport();
  const draw = useEffectEvent(onNear);
  useEffect(() => (isNear ? drawInTurn(() => draw()) : undefined), [isNear]);
  return <div ref={watched} style={{ height }} />;
}
