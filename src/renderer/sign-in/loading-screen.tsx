import { Spinner } from '../components/ui/controls/spinner';
import { Gate } from './gate';

/** Shown until the window knows who is signed in, and has loaded their threads. */
export function Loading() {
  return (
    <Gate>
      <div
        role="status"
        aria-label="Loading"
        className="loading-appear absolute inset-0 flex items-center justify-center text-white/30"
      >
        <Spinner size={20} tone="current" />
      </div>
    </Gate>
  );
}
