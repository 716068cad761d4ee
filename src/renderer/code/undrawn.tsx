import { useEffect, useEffectEvent } from 'react';
import { useNearViewport } from '../components/ui/near-viewport';
import { drawInTurn } from './draw-in-turn';

interface UndrawnProps {
  height: number;
  onNear: () => void;
}

/** The room of what is drawn once somebody is near. */
export function Undrawn({ height, onNear }: UndrawnProps) {
  const [watched, isNear] = useNearViewport();
  const draw = useEffectEvent(onNear);
  useEffect(() => (isNear ? drawInTurn(() => draw()) : undefined), [isNear]);
  return <div ref={watched} style={{ height }} />;
}
