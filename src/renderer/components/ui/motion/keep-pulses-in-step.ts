const isPulse = (animation: Animation | AnimationEvent) =>
  'animationName' in animation && animation.animationName === 'pulse';

/** Lets everything that pulses do so together, whenever it began. Returns a function that stops this. */
export function keepPulsesInStep(): () => void {
  const join = (event: AnimationEvent) => {
    if (!isPulse(event)) return;
    for (const animation of (event.target as Element).getAnimations().filter(isPulse)) animation.startTime = 0;
  };
  addEventListener('animationstart', join);
  return () => removeEventListener('animationstart', join);
}
