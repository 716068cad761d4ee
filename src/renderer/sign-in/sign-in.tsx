import { UNREACHABLE } from '@vorn/gateway-api/http-error';
import { ArrowUpRight, TriangleAlert } from 'lucide-react';
import { useEffect, useState } from 'react';
import { Spinner } from '../components/ui/controls/spinner';
import { useDeferredLoading } from '../components/ui/motion/loading';
import { useStore } from '../store/app-store';
import { type Stage, useStage } from '../store/sign-in/stage';
import { Gate, GateButton, GateLink, ProductName } from './gate';
import { RepeatingLinesBg } from './repeating-lines-bg';
import wordmark from './tamsel-wordmark.svg';

/** `isLeaving`: the session is about to take its place. */
export function SignIn({ isLeaving }: { isLeaving: boolean }) {
  return (
    <Gate>
      <RepeatingLinesBg />
      {/* The card stands in the middle. Only in a low window it makes room for what is said below it. */}
      <div className="relative flex h-full flex-col items-center py-4">
        <div className="flex-1" />
        <AuthCard>
          <LoginView />
        </AuthCard>
        <div className="flex-1">{!isLeaving && <LoginNotice />}</div>
      </div>
      {!isLeaving && <TamselCorner />}
    </Gate>
  );
}

function AuthCard({ children }: { children: React.ReactNode }) {
  return (
    <div className="bg-brand-ink shadow-modal h-85 min-h-60 w-110 overflow-clip rounded-[24px] outline-1 outline-white/10">
      <div className="size-full transition-opacity duration-350 ease-out motion-safe:starting:opacity-0">
        {children}
      </div>
    </div>
  );
}

function TamselCorner() {
  return <img alt="Tamsel" src={wordmark} className="absolute right-6 bottom-5 h-6" />;
}

/** How long the user waits for the browser before they are offered to cancel. */
const CANCEL_DELAY_MS = 5000;

/** What the sign-in card holds. Nothing in it moves from one stage to the next. */
function LoginView() {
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

/** Says what the user should know before they sign in. */
function LoginNotice() {
  const isUnreachable = useStage() === 'unreachable';
  const storageWarning = useSecureStorageWarning();
  return (
    <div className="text-small flex flex-col items-center pt-3 pb-1">
      {isUnreachable && <Warning text={UNREACHABLE} />}
      {storageWarning && <Warning text={storageWarning} />}
    </div>
  );
}

const Warning = ({ text }: { text: string }) => (
  <p role="alert" className="text-warning-ink bg-brand-ink flex max-w-96 gap-2 p-2 text-pretty">
    <TriangleAlert size={14} aria-hidden className="mt-px shrink-0" />
    {text}
  </p>
);

/** Returns advice when this machine has no safe place to store the sign-in, else null. */
function useSecureStorageWarning(): string | null {
  const [warning, setWarning] = useState<string | null>(null);
  useEffect(() => {
    desktopBridge.getSecureStorageStatus().then(
      (status) => setWarning(status.available ? null : status.message),
      (error) => console.error('[sign-in] nobody knows whether secrets are safe here:', error),
    );
  }, []);
  return warning;
}

/** Continues the stored sign-in. If that is impossible and the page's address has `sign-in=1`, begins a new one, once. */
export async function resumeSignIn() {
  await useStore.getState().checkAuth();
  if (takeWishToSignIn() && useStore.getState().isAuthenticated === false) await signIn();
}

function takeWishToSignIn(): boolean {
  const address = new URL(location.href);
  const isWished = address.searchParams.get('sign-in') === '1';
  address.searchParams.delete('sign-in');
  history.replaceState(null, '', address);
  return isWished;
}

/** Signs in through the user's browser, unless the stored sign-in is still valid. Tells the user when it fails. */
export async function signIn() {
  const { login, addToast } = useStore.getState();
  const tell = (description: string) => addToast({ title: 'Login failed', description, type: 'error' });
  try {
    const result = await login(() => {});
    if (!result.success && !result.cancelled) tell(result.error);
  } catch (error) {
    console.error('[sign-in]', error);
    tell('Unexpected error during sign-in. Please try again.');
  }
}
