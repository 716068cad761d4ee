import { useEffect, useEffectEvent } from 'react';
import { useNearViewport } from '../components/ui/near-viewport';
import { drawInTurn } from './draw-in-turn';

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
