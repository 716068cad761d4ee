import { useEffectEvent, useLayoutEffect } from 'react';
import { addKeyTaker, type KeyPlace, type KeyTaker } from './window-keys';

interface Options {
  /** False while the component is closed: `take` then gets no presses. */
  enabled?: boolean;
  contains?: KeyTaker['contains'];
}

/** Offers the window's key presses to `take` while the component is mounted and enabled. */
export function useWindowKeys(
  place: KeyPlace,
  take: KeyTaker['take'],
  { enabled = true, contains = () => false }: Options = {},
) {
  const onTake = useEffectEvent(take);
  const onContains = useEffectEvent(contains);
  useLayoutEffect(() => {
    if (enabled) return addKeyTaker({ place, take: (event) => onTake(event), contains: (node) => onContains(node) });
  }, [place, enabled]);
}
