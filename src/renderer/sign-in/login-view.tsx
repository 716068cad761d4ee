import { ArrowUpRight } from 'lucide-react';
import { Spinner } from '../components/ui/controls/spinner';
import { useDeferredLoading } from '../components/ui/motion/loading';
import { signIn } from '../store/sign-in/begin-sign-in';
import { type Stage, useStage } from '../store/sign-in/stage';
import { GateButton, GateLink, ProductName } from './gate';

/** How long the user waits for the browser before they are offered to cancel. */
const CANCEL_DELAY_MS = 5000;

/** What the sign-in card holds. Nothing in it moves from one stage to the next. */
export function LoginView() {
  const stage = useStage();
  return (
    <div className="flex size-full flex-col items-center justify-center pt-5">
      <ProductName />
      <div className="mt-8 flex h-11 items-center">
        <LoginAction stage={stage} />
      </div>
      <div className="mt-3 flex h-4">
        <CancelButton isInBrowser={stage === 'inBrowser'} />
      </div>
    </div>
  );
}

function LoginAction({ stage }: { stage: Stage }) {
  if (stage === 'signedOut' || stage === 'unreachable') return <SignInButton label="Sign in" onClick={signIn} />;
  return (
    <div role="status" aria-label="Signing in" className="text-muted flex">
      <Spinner size={20} tone="current" />
    </div>
  );
}

function SignInButton({ label, onClick }: { label: string; onClick: () => void }) {
  const arrow = 'motion-safe:transition-transform duration-300 ease-fold-close';
  return (
    <GateButton className="h-11 pr-2.5" onClick={onClick}>
      {label}
      {/* While the pointer is on the button, a second arrow takes the place of the first. */}
      <span aria-hidden="true" className="relative size-6.5 overflow-clip">
        <ArrowUpRight
          size={26}
          strokeWidth={1}
          className={`${arrow} group-hover:translate-x-full group-hover:-translate-y-full`}
        />
        <ArrowUpRight
          size={26}
          strokeWidth={1}
          className={`${arrow} absolute inset-0 -translate-x-full translate-y-full group-hover:translate-none`}
        />
      </span>
    </GateButton>
  );
}

function CancelButton({ isInBrowser }: { isInBrowser: boolean }) {
  const isOffered = useDeferredLoading(isInBrowser, CANCEL_DELAY_MS);
  return (
    <GateLink
      disabled={!isOffered}
      aria-hidden={!isOffered}
      onClick={() => desktopBridge.cancelPkceLogin()}
      className={`text-muted ${isOffered ? '' : 'opacity-0'}`}
    >
      Cancel
    </GateLink>
  );
}
