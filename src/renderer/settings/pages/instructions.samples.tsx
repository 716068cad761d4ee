/*
 * Shows the instructions area twice, once empty and once with a text, each keeping what is typed
 * in its own state.
 */
import { useState } from 'react';
import { InstructionsArea } from './instructions';

export const title = 'Instructions';

export default function InstructionsSamples() {
  const [empty, setEmpty] = useState('');
  const [long, setLong] = useState('Answer in metric units, and in knots where boats are concerned.');
  return (
    <>
      <InstructionsArea value={empty} onChange={setEmpty} />
      <InstructionsArea value={long} onChange={setLong} />
    </>
  );
}
