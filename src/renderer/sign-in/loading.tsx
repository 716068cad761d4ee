import { Spinner } from '../components/ui/controls/spinner';
import { Gate } from './gate';

/** Until the window knows who is signed in, and has their threads. */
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
