import { useState } from 'react';
import { VerticalSplit } from './vertical-split';

export const title = 'Two halves';

export default function OverviewSamples() {
  const [isFolded, setIsFolded] = useState(false);
  return (
    <div className="border-line-faint bg-popover-bg rounded-card h-80 w-90 overflow-hidden border">
      <VerticalSplit
        top={<p className="text-normal text-muted p-3">The folder</p>}
        bottom={<p className="text-normal text-muted h-band flex items-center px-3">What runs in it</p>}
        collapsed={isFolded}
        onCollapse={() => setIsFolded(true)}
        onExpand={() => setIsFolded(false)}
      />
    </div>
  );
}
