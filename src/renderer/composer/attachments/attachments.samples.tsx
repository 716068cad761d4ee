import { DropOverlay } from './drop-overlay';

export const title = 'Files over a composer';

export default function DropSamples() {
  return (
    <div className="bg-surface-raised border-line rounded-card relative h-24 w-full border">
      <DropOverlay />
    </div>
  );
}
