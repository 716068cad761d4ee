import { raiseBridgeEvent } from '../../../gallery/bridge-stand-in';
import { Line } from '../../../gallery/line';
import { Button } from '../controls/button';
import { FindBar } from './find-bar';

export const title = 'Find in page';

export default function FindSamples() {
  return (
    <Line>
      <Button onClick={() => raiseBridgeEvent('onMenuFind')}>Find…</Button>
      <Button onClick={() => raiseBridgeEvent('onMenuFindNext')}>Find Next</Button>
      <Button onClick={() => raiseBridgeEvent('onMenuFindPrevious')}>Find Previous</Button>
      <FindBar />
    </Line>
  );
}
